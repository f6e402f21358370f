/**
 * The Python runtime, the physics and the 3D library alone, loaded as their guides say: what the way from the first press on
 * Start to a moving robot is compared with. The page says when all three can be used.
 */
import Rapier from '@dimforge/rapier2d-compat';
import { loadPyodide } from 'pyodide';
import * as three from 'three';

async function runPython(): Promise<void> {
  const python = await loadPyodide({ indexURL: './' });
  python.runPython('answer = 6 * 7');
}

async function stepPhysics(): Promise<void> {
  await Rapier.init();
  const world = new Rapier.World({ x: 0, y: 0 });
  world.createCollider(
    Rapier.ColliderDesc.ball(1),
    world.createRigidBody(Rapier.RigidBodyDesc.dynamic().setLinvel(1, 0)),
  );
  world.step();
}

function draw(): void {
  const renderer = new three.WebGLRenderer({ antialias: true });
  renderer.setSize(innerWidth, innerHeight);
  document.body.append(renderer.domElement);
  const box = new three.Mesh(new three.BoxGeometry(), new three.MeshLambertMaterial({ color: '#3a7bea' }));
  const scene = new three.Scene().add(box, new three.HemisphereLight());
  const camera = new three.PerspectiveCamera(28, innerWidth / innerHeight);
  camera.position.z = 8;
  renderer.render(scene, camera);
}

const loading = [runPython(), stepPhysics()];
draw();
await Promise.all(loading);
document.body.dataset.usable = '';
