# Runs protoc for all schemas. Then copies only the files that have changed, so that unchanged files aren't compiled
# again.
file(STRINGS ${LIST} schemas)
set(fresh ${OUT}.new)
file(REMOVE_RECURSE ${fresh})
file(MAKE_DIRECTORY ${fresh})
execute_process(COMMAND ${PROTOC} -I${SOURCE} --cpp_out=${fresh} ${schemas}
                WORKING_DIRECTORY ${SOURCE} ERROR_VARIABLE messages RESULT_VARIABLE failed)
if(failed)
  message(FATAL_ERROR "${messages}")  # if protoc succeeds, the messages are only warnings about unused imports
endif()
foreach(schema ${schemas})
  string(REGEX REPLACE "\\.proto$" "" name ${schema})
  foreach(ending .pb.cc .pb.h)
    get_filename_component(folder ${OUT}/${name} DIRECTORY)
    file(MAKE_DIRECTORY ${folder})
    file(COPY_FILE ${fresh}/${name}${ending} ${OUT}/${name}${ending} ONLY_IF_DIFFERENT)
  endforeach()
endforeach()
file(REMOVE_RECURSE ${fresh})
