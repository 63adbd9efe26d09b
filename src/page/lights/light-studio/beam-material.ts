/**
 * A beam of light in haze: a cone without ends that is brightest along its middle and near the lens. All beams share one
 * shape, a tube of radius and length 1 that hangs down, which the vertex shader gives its reach and its width.
 */
import { AdditiveBlending, BackSide, Color, CylinderGeometry, ShaderMaterial } from 'three';

/** Around, and along: the haze is worked out at the corners, which costs next to nothing. */
const SIDES = 28;
const RINGS = 10;

export const beamShape = (): CylinderGeometry =>
  new CylinderGeometry(1, 1, 1, SIDES, RINGS, true).translate(0, -0.5, 0);

const VERTEX = /* glsl */ `
uniform float time, reach, lens, spread, haze;
varying float vY, vHaze;
varying vec3 vNormal, vEye;
void main() {
  vY = -position.y;
  float radius = lens + vY * reach * spread;
  vec4 world = modelMatrix * vec4(position.x * radius, position.y * reach, position.z * radius, 1.0);
  vec4 seen = viewMatrix * world;
  vNormal = normalize(normalMatrix * vec3(position.x, spread, position.z));
  vEye = normalize(-seen.xyz);
  float drift = sin(2.3 * world.x + 0.55 * time) * sin(1.7 * world.y - 0.4 * time) * sin(2.1 * world.z + 0.3 * time);
  vHaze = mix(1.0, 0.78 + 0.22 * drift, haze);
  gl_Position = projectionMatrix * seen;
}`;

const FRAGMENT = /* glsl */ `
uniform vec3 color;
uniform float op;
varying float vY, vHaze;
varying vec3 vNormal, vEye;
void main() {
  float face = abs(dot(normalize(vNormal), normalize(vEye)));
  float edge = pow(face, 1.8);
  float fall = mix(1.0, 0.22, pow(vY, 0.7));
  float core = smoothstep(0.75, 1.0, face) * (1.0 - vY) * 0.6;
  gl_FragColor = vec4(color * op * (edge * fall * vHaze + core), 1.0);
}`;

/** `lens` is the radius at which it begins, `spread` by how much it widens with each metre. */
export const beamMaterial = (lens: number, spread: number): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: {
      color: { value: new Color(1, 1, 1) },
      op: { value: 0 },
      time: { value: 0 },
      reach: { value: 1 },
      haze: { value: 1 },
      lens: { value: lens },
      spread: { value: spread },
    },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    blending: AdditiveBlending,
    // The far side alone: it also shows to somebody who stands in the beam, and both would cost twice as much.
    side: BackSide,
    depthWrite: false,
    transparent: true,
  });
