/** A puff of fog: it faces the camera, and thins out towards floor and walls, which would cut it off otherwise. */
import { Color, ShaderMaterial, Vector3 } from 'three';
import { INSIDE } from './room-blending';
import type { RoomSize } from './room-messages';

/** For a square of size 1. */
const VERTEX = /* glsl */ `
varying vec2 vAt;
varying vec3 vWorld;
void main() {
  vAt = 2.0 * position.xy;
  vec4 seen = modelViewMatrix * vec4(0.0, 0.0, 0.0, 1.0);
  seen.xy += position.xy * length(modelMatrix[0].xyz);
  vWorld = (inverse(viewMatrix) * seen).xyz;
  gl_Position = projectionMatrix * seen;
}`;

const FRAGMENT = /* glsl */ `
uniform vec3 color;
uniform float op;
varying vec2 vAt;
varying vec3 vWorld;
${INSIDE}
void main() {
  float soft = pow(max(0.0, 1.0 - length(vAt)), 1.6);
  gl_FragColor = vec4(color, op * soft * smoothstep(0.0, 0.5, inside(vWorld)));
  #include <tonemapping_fragment>
}`;

export const fogMaterial = ({ w, h, d }: RoomSize): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: {
      color: { value: new Color(0xa9b6cc) },
      op: { value: 0 },
      room: { value: new Vector3(w, h, d) },
    },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    depthWrite: false,
    transparent: true,
  });
