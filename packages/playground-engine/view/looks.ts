/** How the things of a scene look. Each stands on the floor, around the model's origin. */
import type { Look, Thing } from '../scene';
import { type Model, tinted } from './Model';
import { CylinderGeometry } from './three';

/**
 * Each look receives both the round and the rectangular measures, whichever of them the thing
 * itself has.
 */
interface Size {
  radius: number;
  width: number;
  depth: number;
  height: number;
  color: string;
  /** Differs from thing to thing, so that no two rocks are alike. */
  variety: number;
}

const white = '#f4f7fc';
const steel = '#8793a6';
const dark = '#2b3547';

/**
 * Pairs of x and z, evenly spread on a circle. The half step keeps the first off the axis: four
 * points lie at 45, 135, 225 and 315 degrees.
 */
const around = (count: number, radius: number) =>
  Array.from({ length: count }, (_, index) => {
    const angle = ((index + 0.5) / count) * Math.PI * 2;
    return [Math.sin(angle) * radius, Math.cos(angle) * radius] as const;
  });

/**
 * The model may already hold other things, so a look only adds shapes to it; what it returns is
 * ignored. Shapes are placed from the middle of the thing's foot, with negative z as the front.
 */
const looks: Record<Look, (model: Model, size: Size) => unknown> = {
  box: (model, { width, depth, height, color }) =>
    model
      .box([width, height - 2, depth], color)
      .box([width - 8, 2, depth - 8], tinted(color, 0.12), [0, height - 2, 0]),
  wall: (model, { width, depth, height, color }) => model.box([width, height, depth], color),
  disk: (model, { radius, height, color }) =>
    model
      .column([radius, radius * 0.92, height], color)
      .column([radius * 0.4, radius * 0.36, 3], white, [0, height, 0]),
  ball: (model, { radius, color }) =>
    model.ball(radius, color, [0, radius, 0]).ring(radius * 0.96, radius * 0.09, white, [0, radius, 0]),
  // The tube's own thickness is taken off the radius, so the ring keeps its outline: radius 60 and
  // height 20 give a middle line of 50 and a tube of 10, which reaches out to 60 and up to 20.
  ring: (model, { radius, height, color }) =>
    model.ring(radius - height / 2, height / 2, color, [0, height / 2, 0]),
  pin: (model, { radius, height, color }) =>
    model
      .column([radius, radius * 0.7, height * 0.55], color)
      .column([radius * 0.45, radius * 0.4, height * 0.45], tinted(color, 0.2), [0, height * 0.55, 0]),
  goal: (model, { radius, height, color }) =>
    model
      .column([radius * 0.85, radius, height * 0.2], color, [0, 0, 0], 6)
      .column([radius * 0.13, radius * 0.13, height * 0.9], white)
      .ball(radius * 0.22, color, [0, height * 0.92, 0]),
  // The white bands are slightly larger than the box, 1.5 beyond its sides and 2 above its top.
  // Faces in the same plane would flicker.
  parcel: (model, { width, depth, height, color }) =>
    model
      .box([width, height, depth], color)
      .box([width * 0.2, height + 2, depth + 3], white)
      .box([width + 3, height + 2, depth * 0.2], white),
  tower(model, { radius, height, color }) {
    model
      .column([radius, radius * 0.88, height * 0.62], '#d5dbe5')
      .column([radius * 1.05, radius * 1.05, height * 0.08], '#b9c2d0', [0, height * 0.58, 0])
      .column([radius * 1.1, 0, height * 0.4], color, [0, height * 0.66, 0], 8);
    // The boxes sit mostly inside the wall, so that just their outer corners show as dark slits.
    for (const [x, z] of around(4, radius * 0.86)) {
      model.box([radius * 0.22, height * 0.14, radius * 0.22], dark, [x, height * 0.33, z]);
    }
  },
  tree: (model, { radius, height, color, variety }) =>
    model
      .column([radius * 0.3, radius * 0.22, height * 0.45], '#8a6240', [0, 0, 0], 6)
      .lump(radius * 1.15, color, [0, height * 0.6, 0], 1, variety)
      .lump(radius * 0.75, tinted(color, 0.12), [radius * 0.15, height * 0.9, 0], 1, variety * 3),
  house(model, { width, depth, height, color }) {
    const walls = height * 0.6;
    // A pyramid of height 1 on a square of side 1, turned to line up with the walls, so that the
    // scale below is its real size. Its origin is halfway up: at a height of 100 the walls end at
    // 60 and the roof, centred at 80, spans 60 to 100.
    const roof = new CylinderGeometry(0, Math.SQRT1_2, 1, 4).rotateY(Math.PI / 4);
    model
      .box([width, walls, depth], '#fff6e3')
      .add(roof.scale(width * 1.15, height - walls, depth * 1.15), color, [0, (height + walls) / 2, 0], true)
      .box([width * 0.2, walls * 0.65, depth + 4], tinted(color, -0.3));
    // Like the door, each window is one box right through the house, which shows 2 beyond the
    // front and the back.
    for (const side of [-1, 1]) {
      model.box([width * 0.17, walls * 0.3, depth + 4], '#8fc8f0', [side * width * 0.3, walls * 0.4, 0]);
    }
  },
  dome: (model, { radius, height, color }) =>
    model
      .column([radius, radius, height * 0.25], color)
      .dome(radius * 0.96, height * 0.75, white, [0, height * 0.25, 0])
      .box([radius * 0.6, height * 0.5, radius * 0.5], steel, [0, 0, radius * 0.75])
      .box([radius * 0.36, height * 0.38, radius * 0.5], dark, [0, 0, radius * 0.77]),
  // The squash ties the lump's height to the thing's height instead of its radius. Its lower part
  // lies below the floor, so the rock seems to be sunk into it.
  rock: (model, { radius, height, color, variety }) =>
    model
      .lump(radius * 1.1, color, [0, height * 0.3, 0], (height * 0.7) / radius, variety)
      .lump(radius * 0.45, tinted(color, 0.08), [radius * 0.6, height * 0.12, radius * 0.45], 1, variety * 2),
  crystal(model, { radius, height, color }) {
    // Two columns meet at their widest, at 0.6 of the shard's height, and the upper one ends in a
    // point. The share scales everything: at a height of 100 the middle shard reaches 100 and the
    // small ones 55.
    const shard = (x: number, z: number, share: number, shade: string) =>
      model
        .column([radius * 0.4 * share, radius * 0.6 * share, height * 0.6 * share], shade, [x, 0, z], 5)
        .column([radius * 0.6 * share, 0, height * 0.4 * share], shade, [x, height * 0.6 * share, z], 5);
    shard(0, 0, 1, color);
    for (const [x, z] of around(3, radius * 0.65)) shard(x, z, 0.55, tinted(color, 0.2));
  },
  crawler(model, { radius, height, color }) {
    model.ball(radius * 0.85, color, [0, height * 0.55, 0], 0.7);
    for (const [x, z] of around(6, radius * 0.9)) {
      model.column([radius * 0.06, radius * 0.16, height * 0.5], tinted(color, -0.5), [x, 0, z], 5);
    }
    // The eyes look along negative z. The dark balls lie further forward than the white ones, or
    // they would be hidden inside them.
    for (const side of [-1, 1]) {
      model
        .ball(radius * 0.26, white, [side * radius * 0.33, height * 0.85, -radius * 0.5])
        .ball(radius * 0.13, dark, [side * radius * 0.33, height * 0.92, -radius * 0.68]);
    }
  },
  mast: (model, { radius, height, color }) =>
    model
      .column([radius, radius * 0.8, height * 0.3], color, [0, 0, 0], 8)
      .column([radius * 0.18, radius * 0.12, height * 0.85], steel)
      .column([radius * 0.2, radius * 0.95, height * 0.1], white, [0, height * 0.76, 0])
      .ball(radius * 0.28, color, [0, height * 0.95, 0]),
  // The body is a closed shape; the dark disc on its top, framed by the ring, makes it look
  // hollow.
  basket: (model, { radius, height, color }) =>
    model
      .column([radius, radius * 0.9, height * 0.15], dark)
      .column([radius * 0.6, radius, height * 0.72], '#d5dbe5', [0, height * 0.15, 0])
      .column([radius * 0.9, radius * 0.9, 2], dark, [0, height * 0.87, 0])
      .ring(radius, radius * 0.11, color, [0, height * 0.92, 0]),
};

export function addThing(model: Model, thing: Thing): Model {
  const { radius, width, depth } =
    'radius' in thing
      ? { radius: thing.radius, width: thing.radius * 2, depth: thing.radius * 2 }
      : { ...thing, radius: thing.width / 2 };
  // Taken from the place in the setup instead of by chance, so a thing looks the same each time it
  // is built. The looks use it as an angle in radians: x 300 and y 200 give 5.3, which leaves
  // about 2.16.
  const variety = (thing.x * 0.013 + thing.y * 0.007) % Math.PI;
  looks[thing.look](model, { radius, width, depth, height: thing.height, color: thing.color, variety });
  return model;
}
