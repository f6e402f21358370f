/** The bare 3D library with so many turning boxes on a floor, which a playground's frame rate is compared with. */
import * as three from 'three';

/**
 * Without "boxes" in the address, get answers null, which Number turns into 0: only the floor is
 * drawn.
 */
const count = Number(new URLSearchParams(location.search).get('boxes'));
const renderer = new three.WebGLRenderer({ antialias: true });
renderer.setSize(innerWidth, innerHeight);
document.body.append(renderer.domElement);

const material = new three.MeshLambertMaterial({ color: '#3a7bea' });
const floor = new three.Mesh(new three.PlaneGeometry(20, 20).rotateX(-Math.PI / 2), material);
const boxes = Array.from({ length: count }, (_, index) => {
  const box = new three.Mesh(new three.BoxGeometry(), material);
  // Rows of nine, 2 apart: index 10 lands at x -6 and z -6. Half a unit up, a box stands on the
  // floor.
  box.position.set((index % 9) * 2 - 8, 0.5, Math.floor(index / 9) * 2 - 8);
  return box;
});
const scene = new three.Scene().add(
  floor,
  ...boxes,
  new three.HemisphereLight(),
  new three.DirectionalLight(),
);
const camera = new three.PerspectiveCamera(28, innerWidth / innerHeight);
camera.position.set(0, 33, 25);
camera.lookAt(0, 0, 1);

renderer.setAnimationLoop((time) => {
  // The angle follows the clock in milliseconds, one radian a second, whatever the frame rate.
  for (const box of boxes) box.rotation.y = time / 1000;
  renderer.render(scene, camera);
});
