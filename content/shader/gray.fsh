precision mediump float;
uniform sampler2D u_texture;
varying vec4 v_color;
varying vec2 v_texCoord;

void main() {
    vec4 pixel = texture2D(u_texture, v_texCoord) * v_color;
    float light = dot(pixel.rgb, vec3(0.299, 0.587, 0.114));
    gl_FragColor = vec4(vec3(light), pixel.a);
}
