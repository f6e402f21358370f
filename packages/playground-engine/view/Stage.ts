import type { CameraName, Frame, Scene, Setup, Thing } from '../scene';
import { addThing } from './looks';
import { Model, tinted } from './Model';
import { makeRobot } from './robots';
import {
  CanvasTexture,
  CircleGeometry,
  Color,
  CylinderGeometry,
  DataTexture,
  DirectionalLight,
  Group,
  HemisphereLight,
  LinearFilter,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  SRGBColorSpace,
  ThreeScene,
  Vector2,
  Vector3,
  WebGLRenderer,
} from './three';

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const shade = new MeshBasicMaterial({
  color: '#142036',
  transparent: true,
  opacity: 0.16,
  depthWrite: false,
});

/** A patch of shade under something that moves costs far less than real shadows. */
function shadowOf(outline: { radius: number } | Thing): Mesh {
  const shape =
    'radius' in outline
      ? new CircleGeometry(outline.radius * 1.12, 20)
      : new PlaneGeometry(outline.width + 18, outline.depth + 18);
  return new Mesh(shape.rotateX(-Math.PI / 2), shade);
}

/** Draws a scene in 3D. Its constructor throws where the browser has no WebGL. */
export class Stage {
  readonly canvas: HTMLCanvasElement;
  cameraName: CameraName;
  private readonly renderer = new WebGLRenderer({ antialias: true, stencil: false });
  private readonly space = new ThreeScene();
  private readonly camera = new PerspectiveCamera();
  private readonly texture: CanvasTexture;
  private readonly robot: ReturnType<typeof makeRobot>;
  private readonly robotShadow: Mesh;
  private readonly things = new Group();
  private movable = new Map<number, [mesh: Object3D, shadow: Object3D]>();
  /** The following camera swings round after the robot. */
  private followHeading = 0;
  private robotHeading = 0;
  private lastDrawn = 0;
  private pendingDraw = 0;

  constructor(
    private readonly scene: Scene,
    floor: HTMLCanvasElement,
  ) {
    this.canvas = this.renderer.domElement;
    this.cameraName = scene.camera;
    // Not the renderer's own clear colour: that is black again once the browser has taken the graphics away for a while.
    this.space.background = new Color(scene.backdrop);
    this.canvas.addEventListener('webglcontextrestored', () => this.requestDraw());
    this.texture = Object.assign(new CanvasTexture(floor), {
      colorSpace: SRGBColorSpace,
      generateMipmaps: false,
      minFilter: LinearFilter,
      flipY: false,
    });
    // Its first row is the north. Turned over here: Firefox cannot do so with rows that are sent alone.
    this.texture.repeat.y = -1;
    this.texture.offset.y = 1;
    const { size, isIsland } = scene;
    const ground = isIsland ? new CircleGeometry(size / 2, 64) : new PlaneGeometry(size, size);
    const sun = new DirectionalLight('#ffffff', 1.5);
    sun.position.set(-1, 2.6, 0.9);
    this.robot = makeRobot(scene.robot);
    this.robotShadow = shadowOf(scene.robot);
    this.space.add(
      new HemisphereLight('#ffffff', '#8d97ab', 1.9),
      sun,
      new Mesh(ground.rotateX(-Math.PI / 2), new MeshBasicMaterial({ map: this.texture })),
      this.things,
      this.robot.group,
      this.robotShadow,
    );
  }

  /** The slab that the floor lies on, or the cliffs of an island. Neither has a top, which would only be drawn over. */
  private foundation(): Model {
    const { size, isIsland, edge, backdrop } = this.scene;
    const model = new Model();
    if (isIsland) {
      const cliff = new CylinderGeometry(size / 2, size * 0.53, 200, 32, 1, true);
      return model
        .add(cliff, edge, [0, -100, 0], true)
        .ring(size * 0.535, 26, tinted(backdrop, 0.6), [0, -205, 0]);
    }
    const sides = new CylinderGeometry(size * 1.05, size * 1.05, size / 22, 4, 1, true);
    sides.rotateY(Math.PI / 4).scale(Math.SQRT1_2, 1, Math.SQRT1_2);
    return model.add(sides, edge, [0, -size / 44, 0], true);
  }

  setUp({ things }: Setup): void {
    for (const child of this.things.children) if (child instanceof Mesh) child.geometry.dispose();
    this.things.clear();
    this.movable = new Map();
    const fixed = this.foundation();
    for (const [index, thing] of things.entries()) {
      if (thing.mass) {
        const pair: [Mesh, Mesh] = [addThing(new Model(), thing).toMesh(), shadowOf(thing)];
        this.movable.set(index, pair);
        this.things.add(...pair);
        // The next picture may be drawn before the world's next frame comes.
        this.place([index, thing.x, thing.y, 0, 0]);
      } else {
        fixed.origin = [thing.x, 0, -thing.y];
        addThing(fixed, thing);
      }
    }
    this.things.add(fixed.toMesh());
    this.floorChanged();
  }

  floorChanged(): void {
    this.texture.needsUpdate = true;
    this.requestDraw();
  }

  /** Sending the whole floor to the graphics takes many times as long as drawing the scene. */
  rowsChanged({ data, width, height }: ImageData, firstRow: number): void {
    const rows = new DataTexture(data, width, height);
    this.renderer.copyTextureToTexture(rows, this.texture, null, new Vector2(0, firstRow));
    this.requestDraw();
  }

  show({ robot, things }: Frame): void {
    this.robot.show(robot);
    this.robotHeading = robot.heading;
    this.robotShadow.position.set(robot.x + 8, 2, -robot.y + 8);
    this.robotShadow.visible = robot.z === 0;
    for (const thing of things) this.place(thing);
    this.requestDraw();
  }

  private place([index, x, y, z, heading]: Frame['things'][number]): void {
    const [mesh, shadow] = this.movable.get(index) ?? [];
    if (!mesh || !shadow) return;
    mesh.visible = z !== null;
    mesh.position.set(x, z ?? 0, -y);
    shadow.visible = z === 0;
    shadow.position.set(x + 6, 1, -y + 6);
    mesh.rotation.y = shadow.rotation.y = -radians(heading);
  }

  /** Nothing is drawn while nothing changes, or while the page is hidden. */
  requestDraw(): void {
    this.pendingDraw ||= requestAnimationFrame(() => this.draw());
  }

  draw(): void {
    cancelAnimationFrame(this.pendingDraw);
    this.pendingDraw = 0;
    const { clientWidth, clientHeight } = this.canvas;
    if (!clientWidth || !clientHeight) return;
    const sharpness = Math.min(2, devicePixelRatio);
    const [width, height] = [Math.round(clientWidth * sharpness), Math.round(clientHeight * sharpness)];
    // Each time: the page may have given the canvas a size of its own.
    if (this.canvas.width !== width || this.canvas.height !== height)
      this.renderer.setSize(width, height, false);
    this.renderer.setViewport(0, 0, width, height);
    this.aim(width / height);
    this.renderer.render(this.space, this.camera);
  }

  private aim(aspect: number): void {
    const { camera, cameraName } = this;
    const { size, robot } = this.scene;
    const now = performance.now();
    const passed = now - this.lastDrawn;
    this.lastDrawn = now;
    if (cameraName === 'follow') {
      const lag = this.robotHeading - this.followHeading;
      const turn = lag - 360 * Math.round(lag / 360);
      this.followHeading += turn * (1 - Math.exp(-passed / 180));
      if (Math.abs(turn) > 0.2) this.requestDraw();
      const forward = new Vector3(
        Math.sin(radians(this.followHeading)),
        0,
        -Math.cos(radians(this.followHeading)),
      );
      const place = this.robot.group.position.clone().setY(0);
      camera.position
        .copy(place)
        .addScaledVector(forward, -robot.radius * 5.5)
        .setY(robot.radius * 5.5);
      camera.lookAt(place.addScaledVector(forward, robot.radius * 2.5));
      Object.assign(camera, { fov: 50, near: robot.radius, far: size * 2 });
    } else {
      this.followHeading = this.robotHeading;
      const isAbove = cameraName === 'above';
      const tilt = radians(isAbove ? 0.01 : 36);
      const fov = isAbove ? 14 : 28;
      // So much of the floor's plane must fit from the middle to the upper and to the side edge of the picture.
      const reach = size * Math.max(isAbove ? 0.56 : 0.51, 0.64 / aspect);
      const distance = reach / Math.tan(radians(fov / 2));
      const south = isAbove ? 0 : size * 0.065;
      camera.position.set(0, Math.cos(tilt) * distance, south + Math.sin(tilt) * distance);
      camera.lookAt(0, 0, south);
      Object.assign(camera, { fov, near: Math.max(100, distance - size), far: distance + size });
    }
    camera.aspect = aspect;
    camera.updateProjectionMatrix();
  }

  /** The picture can only be read right after it has been drawn. */
  screenshot(): string {
    this.draw();
    return this.canvas.toDataURL('image/png');
  }

  remove(): void {
    cancelAnimationFrame(this.pendingDraw);
    this.renderer.dispose();
  }
}
