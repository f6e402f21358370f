import {
  BoxGeometry,
  BufferAttribute,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  IcosahedronGeometry,
  Mesh,
  MeshLambertMaterial,
  mergeGeometries,
  SphereGeometry,
  TorusGeometry,
} from './three';

/** To the right, up, and backwards: a model faces along the negative third axis. */
export type Triple = [number, number, number];

const material = new MeshLambertMaterial({ vertexColors: true });

/** Towards white for a positive share, towards black for a negative one. */
export const tinted = (color: string, share: number): string =>
  `#${new Color(color).lerp(new Color(share > 0 ? '#ffffff' : '#000000'), Math.abs(share)).getHexString()}`;

/** Simple coloured shapes that become one mesh: few meshes are what keeps a slow computer's picture smooth. */
export class Model {
  private readonly parts: BufferGeometry[] = [];
  /** Added to the place of every shape from now on. */
  origin: Triple = [0, 0, 0];

  /** Shapes of few sides show their facets. */
  add(shape: BufferGeometry, color: string, [x, y, z]: Triple, isFaceted = false): this {
    const part = shape.index ? shape.toNonIndexed() : shape;
    part.deleteAttribute('uv');
    if (isFaceted) part.computeVertexNormals();
    part.translate(x + this.origin[0], y + this.origin[1], z + this.origin[2]);
    const rgb = new Color(color).toArray();
    const colors = Float32Array.from(
      { length: part.getAttribute('position').count * 3 },
      (_, at) => rgb[at % 3]!,
    );
    part.setAttribute('color', new BufferAttribute(colors, 3));
    this.parts.push(part);
    return this;
  }

  /** Stands on the given point. */
  box([width, height, depth]: Triple, color: string, [x, y, z]: Triple = [0, 0, 0]): this {
    return this.add(new BoxGeometry(width, height, depth), color, [x, y + height / 2, z]);
  }

  /** A cylinder or a cone that stands on the given point. */
  column([foot, top, height]: Triple, color: string, [x, y, z]: Triple = [0, 0, 0], sides = 20): this {
    return this.add(
      new CylinderGeometry(top, foot, height, sides),
      color,
      [x, y + height / 2, z],
      sides < 10,
    );
  }

  /** A cylinder that lies across the model. */
  roller(radius: number, length: number, color: string, middle: Triple, sides = 14): this {
    const shape = new CylinderGeometry(radius, radius, length, sides).rotateZ(Math.PI / 2);
    return this.add(shape, color, middle, sides < 10);
  }

  ball(radius: number, color: string, middle: Triple, squash = 1): this {
    return this.add(new SphereGeometry(radius, 14, 10).scale(1, squash, 1), color, middle);
  }

  dome(radius: number, height: number, color: string, foot: Triple): this {
    const shape = new SphereGeometry(radius, 18, 6, 0, Math.PI * 2, 0, Math.PI / 2);
    return this.add(shape.scale(1, height / radius, 1), color, foot);
  }

  lump(radius: number, color: string, middle: Triple, squash = 1, turn = 0): this {
    const shape = new IcosahedronGeometry(radius, 0).rotateX(turn).rotateY(turn * 2);
    return this.add(shape.scale(1, squash, 1), color, middle, true);
  }

  /** Lies flat. */
  ring(radius: number, thickness: number, color: string, middle: Triple): this {
    return this.add(
      new TorusGeometry(radius, thickness, 8, radius > 500 ? 32 : 20).rotateX(Math.PI / 2),
      color,
      middle,
    );
  }

  toMesh(): Mesh {
    return new Mesh(this.parts.length > 0 ? mergeGeometries(this.parts) : undefined, material);
  }
}
