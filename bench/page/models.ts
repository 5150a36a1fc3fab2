/*
 * Times a viewer of solids beside a bare three.js scene with the same content. packedBalls makes
 * the bytes that both unpack, and measureModels opens the viewer first, then the bare scene with a
 * copy of the viewer's camera. Opening, full frames and highlighting end with a pixel read, so the
 * graphics processor's work is in their times. The function is put on window for callers outside
 * the module.
 */
import {
  AmbientLight,
  BufferAttribute,
  BufferGeometry,
  DirectionalLight,
  DoubleSide,
  LineBasicMaterial,
  LineSegments,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  OrthographicCamera,
  Scene,
  SphereGeometry,
  WebGLRenderer,
} from 'three'
import type { NativeContent, StructureNode, Triangulation } from '#common/protocol/models.ts'
import { packModel, unpackModel } from '#common/protocol/packedModels.ts'
import { FileView } from '#viewer3d/viewer/fileView.ts'
import { median, repeats } from './clock.ts'
import type { Measured } from './rows.ts'

/**
 * A quick run has only 2 parts, as it has 2 frames, so its times don't compare with those of a
 * full run.
 */
const PARTS = repeats(2000)
const FACES = 10
const FRAMES = repeats(5)
const WIDTH = 1280
const HEIGHT = 800
const COLUMNS = 45
const STEP = 30

export type ModelRows = Record<'modelOpen' | 'modelFrame' | 'modelLit' | 'modelPick', Measured>

/** Balls of 500 triangles and 40 pieces of edge. No two are alike, so none is drawn for another. */
function packedBalls(): Uint8Array {
  const ball = new SphereGeometry(12, 20, 13.5)
  const index = new Uint32Array(ball.index?.array ?? []).subarray(0, 1500)
  const subShapes = Array.from({ length: PARTS }, (_, i): StructureNode => {
    // Seven sizes from 1 to 1.3, in turn. Scaling evenly leaves directions as they are, so all
    // parts can share the ball's normals.
    const size = 1 + (i % 7) / 20
    const points = (ball.getAttribute('position').array as Float32Array).map((value) => value * size)
    const normals = ball.getAttribute('normal').array as Float32Array
    // Pairs of point numbers, one pair for each piece: 126 127, 127 128 and so on to 165 166. Each
    // piece begins where the last one ended, so 80 numbers make 40 pieces.
    const ring = Uint32Array.from({ length: 80 }, (_, k) => 126 + ((k + 1) >> 1))
    return {
      id: `part${i}`,
      type: 'tSolid',
      color: ['#9AA7B4', '#4F7CAC', '#C9A227'][i % 3],
      matrix: [
        [1, 0, 0, 0],
        [0, 1, 0, 0],
        [0, 0, 1, 0],
        [(i % COLUMNS) * STEP, Math.floor(i / COLUMNS) * STEP, (i % 5) * STEP, 1],
      ],
      faces: [Array.from({ length: FACES }, (_, face) => ({ id: `${i}f${face}`, count: index.length / FACES }))],
      triangulations: [{ points, normals, triangles: index }],
      edges: [{ id: `${i}e`, count: ring.length }],
      edgeTriangulations: [{ points, triangles: ring }],
    }
  })
  return packModel({ structure: { id: 'balls', type: 'tCompound', name: 'Balls', subShapes } } satisfies NativeContent)
}

function newCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.style.cssText = `position:fixed;inset:0;width:${WIDTH}px;height:${HEIGHT}px`
  document.body.append(canvas)
  return canvas
}

/** Until the picture is there: asking for a pixel waits for all that was drawn. */
function finish(renderer: WebGLRenderer): void {
  const gl = renderer.getContext()
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4))
}

function timeOf(work: () => void, times = FRAMES): number {
  return median(
    Array.from({ length: times }, () => {
      const start = performance.now()
      work()
      return performance.now() - start
    }),
  )
}

/** The same content as plain objects of the graphics package, each drawn by itself. */
function bareScene(bytes: Uint8Array) {
  // Handed back with the scene, because opening ends only when the caller has drawn the first
  // picture.
  const start = performance.now()
  const { structure } = unpackModel<NativeContent>(bytes)
  const scene = new Scene()
  const line = new LineBasicMaterial({ color: '#1D2733' })
  const materials = new Map<string, MeshStandardMaterial>()
  const geometryOf = ({ points, triangles, normals }: Triangulation) => {
    const geometry = new BufferGeometry()
    geometry.setAttribute('position', new BufferAttribute(points as Float32Array, 3))
    if (normals) geometry.setAttribute('normal', new BufferAttribute(normals as Float32Array, 3))
    return geometry.setIndex(new BufferAttribute(triangles as Uint32Array, 1))
  }
  for (const { color = '', matrix = [], triangulations = [], edgeTriangulations = [] } of structure.subShapes ?? []) {
    // One material for each colour, so the parts share three of them, while each has its own
    // geometries.
    let material = materials.get(color)
    if (!material) materials.set(color, (material = new MeshStandardMaterial({ color, side: DoubleSide })))
    // The shift stands in the fourth row, so flattening puts it at elements 12 to 14, where
    // fromArray, which reads by columns, expects it. Part 46 lands at x 30, y 30, z 30.
    const place = new Matrix4().fromArray(matrix.flat())
    const objects = [
      new Mesh(geometryOf(triangulations[0]), material),
      new LineSegments(geometryOf(edgeTriangulations[0]), line),
    ]
    for (const object of objects) object.applyMatrix4(place)
    scene.add(...objects)
  }
  const sun = new DirectionalLight('#ffffff', 2)
  scene.add(new AmbientLight('#ffffff', 1), sun)
  const renderer = new WebGLRenderer({ canvas: newCanvas(), antialias: true, stencil: true })
  // With false the renderer sets only the drawing buffer and leaves the style that newCanvas gave
  // the canvas.
  renderer.setSize(WIDTH, HEIGHT, false)
  return { start, scene, renderer }
}

/** Opens, draws, lights up and picks, beside a bare scene with the same content and the same view. */
export async function measureModels(): Promise<ModelRows> {
  const bytes = packedBalls()
  const opened = performance.now()
  const view = new FileView(
    {
      // Unpacks from memory when asked, so unpacking is part of opening here as it is in
      // bareScene, and no download is.
      getContent: async () => unpackModel<NativeContent>(bytes),
      fileInfo: { id: '', name: 'Balls', kind: 'solid', size: bytes.length },
      viewerApi: {} as never,
    },
    { width: WIDTH, height: HEIGHT, canvas: newCanvas() },
  )
  await view.init()
  const { sceneView } = view
  const renderer = sceneView.renderer as WebGLRenderer
  sceneView.render()
  finish(renderer)
  const own = performance.now() - opened

  const { start, scene, renderer: bare } = bareScene(bytes)
  // Copied once the viewer is open and has drawn, so that the bare scene is seen from the same
  // place.
  const camera = new OrthographicCamera().copy(sceneView.camera)
  bare.render(scene, camera)
  finish(bare)
  const plain = performance.now() - start

  const full = timeOf(() => {
    sceneView.isRender = true
    sceneView.render()
    finish(renderer)
  })
  const yardstick = timeOf(() => {
    bare.render(scene, camera)
    finish(bare)
  })
  const [part] = sceneView.meshDataMap.values()
  const face = sceneView.getMeshByColorIndex(part.faceColorIndex[0][0])
  const lit = timeOf(() => {
    if (face) sceneView.highLight(face, '#2C75DE')
    sceneView.render()
    finish(renderer)
  })
  view.selectJig.selectType = ['solid']
  // The canvas is fixed at the corner of the window, so places in the window and on the canvas
  // agree, and 640, 400 is its middle.
  const pick = timeOf(() => view.selectJig.getIntersect({ clientX: WIDTH / 2, clientY: HEIGHT / 2 }))
  view.removeListener()
  bare.dispose()
  // Opening and the full frame are set against the bare scene. Highlighting and picking have no
  // counterpart there, so their yardstick is the viewer's own full frame.
  return {
    modelOpen: { value: own, yardstick: plain },
    modelFrame: { value: full, yardstick },
    modelLit: { value: lit, yardstick: full },
    modelPick: { value: pick, yardstick: full },
  }
}

declare global {
  interface Window {
    measureModels: typeof measureModels
  }
}
window.measureModels = measureModels
