/** How light and fog lie over the 3D room. */
import { CustomBlending, OneFactor, OneMinusSrcColorFactor, ZeroFactor } from 'three';

/**
 * For light: each lamp adds a share of what is missing to full white, so that many on one place keep their shapes. What
 * lies behind the room is lit, too, and nothing of it covered.
 */
export const addedLight = {
  blending: CustomBlending,
  blendSrc: OneFactor,
  blendDst: OneMinusSrcColorFactor,
  blendSrcAlpha: ZeroFactor,
  blendDstAlpha: OneFactor,
  premultipliedAlpha: true,
  depthWrite: false,
  transparent: true,
} as const;

/** For shaders: how many metres a point lies within the room, whose size is the uniform `room`. */
export const INSIDE = /* glsl */ `
uniform vec3 room;
float inside(vec3 point) {
  vec3 edges = 0.5 * room - abs(point - vec3(0.0, 0.5 * room.y, 0.0));
  return min(edges.x, min(edges.y, edges.z));
}`;
