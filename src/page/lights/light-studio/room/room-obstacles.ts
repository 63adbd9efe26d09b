/** How far away the people and the desk are that stand in the light: beams fade towards them, or would seem to cut them. */
import {
  DepthTexture,
  MeshBasicMaterial,
  type Object3D,
  type PerspectiveCamera,
  type Scene,
  Vector2,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';

/** What the camera sees at all, in metres. */
export const [NEAREST, FARTHEST] = [0.1, 200];
const OBSTACLES = 1;

export const markObstacle = (object: Object3D): void => object.layers.enable(OBSTACLES);

/** For shaders: how many metres of a line of sight lie before the next obstacle. */
export const BEFORE_OBSTACLE = /* glsl */ `
#include <packing>
uniform sampler2D obstacles;
float beforeObstacle() {
  float depth = texelFetch(obstacles, ivec2(gl_FragCoord.xy), 0).x;
  return -perspectiveDepthToViewZ(depth, ${NEAREST.toFixed(1)}, ${FARTHEST.toFixed(1)});
}`;

export class Obstacles {
  readonly depth = new DepthTexture(1, 1);
  private readonly target = new WebGLRenderTarget(1, 1, { depthTexture: this.depth });
  private readonly plain = new MeshBasicMaterial({ colorWrite: false });
  private readonly size = new Vector2();

  /** For each picture, before it is drawn. */
  measure(renderer: WebGLRenderer, scene: Scene, camera: PerspectiveCamera): void {
    const { x, y } = renderer.getDrawingBufferSize(this.size);
    this.target.setSize(x, y);
    scene.overrideMaterial = this.plain;
    camera.layers.set(OBSTACLES);
    renderer.setRenderTarget(this.target);
    renderer.render(scene, camera);
    renderer.setRenderTarget(null);
    camera.layers.set(0);
    scene.overrideMaterial = null;
  }
}
