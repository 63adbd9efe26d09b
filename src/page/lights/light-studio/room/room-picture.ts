/** The room in 3D, from its scene to the finished picture. Runs in a worker. */
import {
  type Color,
  ColorManagement,
  DirectionalLight,
  Fog,
  HemisphereLight,
  LinearSRGBColorSpace,
  LinearToneMapping,
  type Mesh,
  PerspectiveCamera,
  Raycaster,
  Scene,
  Vector2,
  WebGLRenderer,
} from 'three';
import { wait } from '../../../../shared/wait';
import { buildCrowd, moveCrowd, type Person } from './room-crowd';
import { type FixtureParts, fixtureBuilder, release } from './room-fixtures';
import { lightUp } from './room-light';
import type { RoomFrame } from './room-messages';
import { FARTHEST, NEAREST, Obstacles } from './room-obstacles';
import { buildShell, type Surface } from './room-shell';
import { poolTex, softTex } from './soft-texture';

// Colours are mixed as they show, like those of lamps on a dimmer's curve.
ColorManagement.enabled = false;

/** How bright a dark room and a brightly lit one are shown, and how many milliseconds the eye takes for most of the way. */
const [IN_DARKNESS, IN_LIGHT] = [2, 0.9];
const ADAPTATION = 900;

export class RoomPicture {
  private readonly renderer: WebGLRenderer;
  private readonly camera = new PerspectiveCamera(50, 1, NEAREST, FARTHEST);
  private readonly obstacles = new Obstacles();
  private readonly soft = softTex();
  private readonly pool = poolTex();
  private scene = new Scene();
  private objects = new Map<string, FixtureParts>();
  private surfaces: Surface[] = [];
  private crowd: Person[] = [];
  /** The light of the stage on the people before it. */
  private rim = new DirectionalLight();
  private drawnAt = 0;

  constructor(canvas: OffscreenCanvas) {
    this.renderer = new WebGLRenderer({
      canvas,
      antialias: true,
      alpha: true,
      powerPreference: 'high-performance',
    });
    this.renderer.localClippingEnabled = true;
    this.renderer.outputColorSpace = LinearSRGBColorSpace;
    this.renderer.toneMapping = LinearToneMapping;
  }

  private build({ room, fixtures }: RoomFrame): void {
    release(this.scene);
    const side = Math.max(room.w, room.d);
    this.scene = new Scene();
    this.scene.fog = new Fog(0x04060b, 1.2 * side, 4 * side);
    this.surfaces = buildShell(this.scene, room, this.pool);
    this.crowd = buildCrowd(room);
    const build = fixtureBuilder(room, this.soft, this.obstacles.depth);
    this.objects = new Map(fixtures.map((fixture) => [fixture.id, build(fixture)]));
    this.rim.position.set(0, room.h, -room.d / 2);
    this.scene.add(new HemisphereLight(0xffffff, 0x30364a, Math.PI), this.rim);
    for (const { figure } of this.crowd) this.scene.add(figure);
    for (const { group, beams } of this.objects.values()) {
      this.scene.add(group, ...beams.map(({ spot }) => spot));
    }
  }

  private placeCamera({ size, camera: { th, ph, r }, room }: RoomFrame): void {
    const camera = this.camera;
    if (size) {
      this.renderer.setPixelRatio(size.ratio);
      this.renderer.setSize(size.width, size.height, false);
      camera.aspect = size.width / Math.max(1, size.height);
      camera.updateProjectionMatrix();
    }
    const height = 0.42 * room.h;
    camera.position.set(
      r * Math.sin(ph) * Math.sin(th),
      height + r * Math.cos(ph),
      r * Math.sin(ph) * Math.cos(th),
    );
    camera.lookAt(0, height, 0);
  }

  /** Eyes get used to the dark, and to much light; a flash or a blackout is over before. */
  private adapt({ r, g, b }: Color, time: number): void {
    const wanted = IN_DARKNESS + (IN_LIGHT - IN_DARKNESS) * Math.max(r, g, b);
    const share = 1 - Math.exp((this.drawnAt - time) / ADAPTATION);
    this.drawnAt = time;
    this.renderer.toneMappingExposure += (wanted - this.renderer.toneMappingExposure) * share;
  }

  draw(frame: RoomFrame): void {
    if (frame.build) this.build(frame);
    this.placeCamera(frame);
    const tint = lightUp(this.objects, this.surfaces, frame);
    this.adapt(tint, frame.time);
    this.rim.color.copy(tint);
    // Much light would turn people white.
    this.rim.intensity = 14 / (1 + 4 * Math.max(tint.r, tint.g, tint.b));
    moveCrowd(this.crowd, frame, tint);
    this.obstacles.measure(this.renderer, this.scene, this.camera);
    this.renderer.render(this.scene, this.camera);
  }

  /** The fixture at a place of the picture, from -1 to 1 to the right and up. */
  pick(x: number, y: number): string | undefined {
    const ray = new Raycaster();
    ray.setFromCamera(new Vector2(x, y), this.camera);
    const targets: Mesh[] = [...this.objects.values()].map(({ target }) => target);
    const [nearest] = ray.intersectObjects(targets);
    return nearest?.object.userData['id'];
  }

  /** Completes when the graphics card has drawn everything. */
  async finished(): Promise<void> {
    const gl = this.renderer.getContext() as WebGL2RenderingContext;
    const fence = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
    if (!fence) return;
    gl.flush();
    while (gl.clientWaitSync(fence, 0, 0) === gl.TIMEOUT_EXPIRED) {
      await wait(1);
    }
    gl.deleteSync(fence);
  }
}
