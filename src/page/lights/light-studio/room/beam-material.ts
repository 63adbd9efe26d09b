/**
 * A beam of light in haze: a cone without ends that is brightest along its middle and near the lens. All beams share one
 * shape, a tube of radius and length 1 that hangs down, which the vertex shader gives its reach and its width.
 */
import { Color, CylinderGeometry, FrontSide, ShaderMaterial, type Texture, Vector3 } from 'three';
import { addedLight, INSIDE } from './room-blending';
import type { RoomSize } from './room-messages';
import { BEFORE_OBSTACLE } from './room-obstacles';

/** Around, and along: the haze is worked out at the corners, which costs next to nothing. */
const SIDES = 28;
const RINGS = 10;

export const beamShape = (): CylinderGeometry =>
  new CylinderGeometry(1, 1, 1, SIDES, RINGS, true).translate(0, -0.5, 0);

const VERTEX = /* glsl */ `
uniform float time, reach, lens, spread, haze;
varying float vY, vHaze, vRadius, vAway;
varying vec3 vNormal, vEye, vWorld;
void main() {
  vY = -position.y;
  vRadius = lens + vY * reach * spread;
  vec4 world = modelMatrix * vec4(position.x * vRadius, position.y * reach, position.z * vRadius, 1.0);
  vec4 seen = viewMatrix * world;
  vAway = -seen.z;
  vWorld = world.xyz;
  vNormal = normalize(normalMatrix * vec3(position.x, spread, position.z));
  vEye = normalize(-seen.xyz);
  float drift = sin(2.3 * world.x + 0.55 * time) * sin(1.7 * world.y - 0.4 * time) * sin(2.1 * world.z + 0.3 * time);
  vHaze = mix(1.0, 0.78 + 0.22 * drift, haze);
  gl_Position = projectionMatrix * seen;
}`;

const FRAGMENT = /* glsl */ `
uniform vec3 color;
uniform float op;
varying float vY, vHaze, vRadius, vAway;
varying vec3 vNormal, vEye, vWorld;
${INSIDE}
${BEFORE_OBSTACLE}
void main() {
  float face = abs(dot(normalize(vNormal), normalize(vEye)));
  float edge = pow(face, 1.8);
  float fall = mix(1.0, 0.22, pow(vY, 0.7));
  float core = smoothstep(0.75, 1.0, face) * (1.0 - vY) * 0.6;
  // A slanting beam's end would stand out of the surface that it lights.
  float within = smoothstep(0.0, 0.05, inside(vWorld));
  // Of the way through the beam only what lies before somebody who stands in it.
  float seen = clamp((beforeObstacle() - vAway) / max(0.05, 2.0 * vRadius * face), 0.0, 1.0);
  gl_FragColor = vec4(color * op * within * seen * (edge * fall * vHaze + core), 0.0);
  #include <tonemapping_fragment>
}`;

/** `lens` is the radius at which it begins, `spread` by how much it widens with each metre. */
export const beamMaterial = (
  lens: number,
  spread: number,
  { w, h, d }: RoomSize,
  obstacles: Texture,
): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: {
      color: { value: new Color(1, 1, 1) },
      op: { value: 0 },
      room: { value: new Vector3(w, h, d) },
      obstacles: { value: obstacles },
      time: { value: 0 },
      reach: { value: 1 },
      haze: { value: 1 },
      lens: { value: lens },
      spread: { value: spread },
    },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    ...addedLight,
    // The near side alone looks the same as both, for half the work.
    side: FrontSide,
  });
