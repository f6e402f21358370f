/** How the robots look. They are modelled with a radius of 100 and scaled to their size. */
import type { RobotBody, RobotView } from '../scene';
import { Model, type Triple, tinted } from './Model';
import { CylinderGeometry, Group, Mesh, MeshBasicMaterial, SphereGeometry } from './three';

const white = '#f7f9fd';
const steel = '#aab4c4';
const dark = '#232c3d';
const amber = '#ffd23f';

/** Two eyes that show at a glance where the robot is heading. */
function face(model: Model, height: number, front: number, size = 20): Model {
  // For the usual size of 20, the eyes sit 25 to either side, and each pupil sits 7 higher and 10
  // further forward than its white. The front is towards negative z, hence the minus signs.
  for (const side of [-1, 1]) {
    model
      .ball(size, white, [side * size * 1.25, height, -front])
      .ball(size * 0.55, dark, [side * size * 1.25, height + size * 0.35, -front - size * 0.5]);
  }
  return model;
}

interface Build {
  body(model: Model, color: string): Model;
  /** How far back each pair of wheels sits. */
  axles: number[];
  wheelRadius: number;
  /** Where the lamp shows the pen's colour, or that the magnet is on. */
  lamp: Triple;
}

/**
 * A part's y is where it starts, so parts stack by adding heights: the rover's hull starts at 14
 * and is 44 high, and the next part starts at 58. Changing one height means moving what stands on
 * it.
 */
const builds: Record<RobotBody['look'], Build> = {
  rover: {
    body: (model, color) =>
      face(model, 88, 48)
        .column([84, 84, 44], color, [0, 14, 0], 24)
        .column([84, 70, 14], tinted(color, 0.15), [0, 58, 0], 24)
        .column([40, 34, 14], white, [0, 72, 18])
        .box([96, 22, 26], amber, [0, 20, -84]),
    axles: [8],
    wheelRadius: 46,
    lamp: [0, 92, 18],
  },
  round: {
    body: (model, color) =>
      face(model, 70, 62)
        .column([90, 98, 40], color, [0, 10, 0], 28)
        .dome(96, 30, white, [0, 50, 0])
        .ring(34, 7, color, [0, 78, 10]),
    axles: [],
    wheelRadius: 0,
    lamp: [0, 82, 10],
  },
  kit: {
    body(model, color) {
      // Four studs, starting at 70, where the block that begins at 20 and is 50 high ends.
      for (const x of [-40, 40]) for (const z of [20, 56]) model.column([11, 11, 9], color, [x, 70, z], 10);
      return face(model, 96, 44)
        .box([124, 50, 156], color, [0, 20, 0])
        .box([92, 24, 48], '#2f6fed', [0, 70, -36])
        .box([64, 26, 22], '#e5484d', [0, 26, -88]);
    },
    axles: [-48, 48],
    wheelRadius: 38,
    lamp: [0, 80, 38],
  },
  explorer: {
    body: (model, color) =>
      face(model, 146, 52, 17)
        .box([112, 40, 160], white, [0, 30, 0])
        .box([118, 14, 166], color, [0, 44, 0])
        .box([130, 5, 78], '#27408b', [0, 78, 38])
        .column([9, 9, 60], steel, [0, 70, -40])
        .box([80, 34, 34], color, [0, 126, -36]),
    axles: [-56, 0, 56],
    wheelRadius: 27,
    lamp: [0, 74, -66],
  },
  lifter: {
    body(model, color) {
      // The two posts carry the lifting arm: they stand at the z of its hinge, 48, and reach up to
      // 130, just above the hinge at 124.
      for (const side of [-1, 1]) model.box([12, 90, 22], steel, [side * 46, 40, 48]);
      return face(model, 74, 30, 15)
        .box([122, 26, 150], steel, [0, 18, 0])
        .box([80, 26, 100], color, [0, 44, 18])
        .box([52, 3, 34], dark, [0, 70, 18]);
    },
    axles: [-46, 46],
    wheelRadius: 36,
    lamp: [0, 66, 56],
  },
};

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/**
 * Built around its own hub, so that turning the mesh about x spins it in place. The bar across it
 * makes the spin visible, which a smooth disc would not.
 */
function wheel(radius: number, color: string): Mesh {
  return new Model()
    .roller(radius, 24, dark, [0, 0, 0])
    .roller(radius * 0.55, 27, color, [0, 0, 0], 5)
    .box([25, radius * 2.04, 9], '#4a5a74', [0, -radius * 1.02, 0])
    .toMesh();
}

/** An arm that hinges high at the back, with the intake's roller at its tip. */
function liftingArm(color: string): { arm: Group; roller: Mesh } {
  const bars = new Model().roller(9, 110, dark, [0, 0, 0]);
  for (const side of [-1, 1]) bars.box([10, 14, 176], color, [side * 56, -7, -88]);
  const roller = new Model().roller(19, 100, '#35b558', [0, 0, 0], 5).toMesh();
  // Moved as a mesh, not in its model, so that it spins about its own axis while the arm carries
  // it round the hinge.
  roller.position.z = -170;
  const arm = new Group().add(bars.toMesh(), roller);
  arm.position.set(0, 124, 48);
  return { arm, roller };
}

export function makeRobot({ look, color, radius }: RobotBody): { group: Group; show(view: RobotView): void } {
  const build = builds[look];
  // Each robot needs its own material, because `show` recolours it. It ignores the scene's light,
  // so the colour looks the same from every side.
  const lampMaterial = new MeshBasicMaterial();
  const lamp = new Mesh(new SphereGeometry(19, 10, 8), lampMaterial);
  lamp.position.set(...build.lamp);
  // From far off, an arrow on the floor tells best where the robot faces.
  const arrow = new CylinderGeometry(34, 34, 2, 3).rotateY(Math.PI).scale(1.2, 1, 0.9);
  const body = build
    .body(new Model(), color)
    .add(arrow, color, [0, 4, look === 'lifter' ? -150 : -128], true);
  const group = new Group().add(body.toMesh(), lamp);
  group.scale.setScalar(radius / 100);
  // Left before right, the same order as `view.wheels`, which `show` looks up by this index. A
  // look without axles gets two empty lists.
  const sides = [-1, 1].map((side) =>
    build.axles.map((back) => {
      const mesh = wheel(build.wheelRadius, look === 'kit' ? white : amber);
      mesh.position.set(side * (look === 'rover' ? 88 : 76), build.wheelRadius, back);
      group.add(mesh);
      return mesh;
    }),
  );
  const lifter = look === 'lifter' ? liftingArm(color) : undefined;
  if (lifter) group.add(lifter.arm);

  return {
    group,
    show(view) {
      // The field's y runs away from the viewer and its z is height, while here y is height and
      // forward is negative z. Headings count clockwise from above, so the rotation is negated
      // too.
      group.position.set(view.x, view.z, -view.y);
      group.rotation.y = -radians(view.heading);
      for (const [side, wheels] of sides.entries()) {
        for (const each of wheels) each.rotation.x = -radians(view.wheels[side] ?? 0);
      }
      // A lowered pen wins over the magnet; `view.pen` is null while it is up.
      lampMaterial.color.set(view.pen ?? (view.isMagnetOn ? '#ff5c5c' : '#cdd7e6'));
      if (!lifter) return;
      // `view.arm` runs from 0 to 55, so the arm swings from 28 degrees below level to 27 above.
      lifter.arm.rotation.x = radians(view.arm - 28);
      lifter.roller.rotation.x = radians(view.intake);
    },
  };
}
