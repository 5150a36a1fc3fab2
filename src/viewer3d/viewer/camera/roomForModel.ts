import { type Box3, type OrthographicCamera, Vector3 } from 'three'
import type { BasicSceneView, CameraStep } from '../basicSceneView.ts'

const corner = new Vector3()

function isInPicture(camera: OrthographicCamera, boxes: readonly Box3[]): boolean {
  camera.updateMatrixWorld()
  return boxes.every(({ min, max }) => {
    if (min.x > max.x) return true
    for (let i = 0; i < 8; i++) {
      corner.set(i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z).project(camera)
      if (Math.abs(corner.x) > 1 || Math.abs(corner.y) > 1) return false
    }
    return true
  })
}

/** Three ways from the world's origin: where they are seen tells the whole view, beside its depth. */
const probes = [new Vector3(), new Vector3(1000, 0, 0), new Vector3(0, 1000, 0), new Vector3(0, 0, 1000)]
const HAIR = 1e-6

/**
 * A model that grows stays in the picture as long as the user sees all of it, and he has his own view back when there
 * is room again. Who looks at a part of it, or turns the view meanwhile, is left where he is.
 */
export class RoomForModel {
  private given?: { before: CameraStep; seen: number[] }

  constructor(private readonly sceneView: BasicSceneView) {}

  private get seen(): number[] {
    const { camera } = this.sceneView
    camera.updateMatrixWorld()
    return probes.flatMap((point) => corner.copy(point).project(camera).toArray().slice(0, 2))
  }

  keep(change: () => void): void {
    const { sceneView, given } = this
    const { camera, controls } = sceneView
    const isOurs = given ? this.seen.every((place, i) => Math.abs(place - given.seen[i]) < HAIR) : false
    const wasWhole = isOurs || isInPicture(camera, sceneView.shownBoxes)
    change()
    this.given = undefined
    if (!wasWhole) return
    const { position, up, zoom } = camera
    const before =
      isOurs && given ? given.before : { pos: position.clone(), up: up.clone(), tg: controls.target.clone(), zoom }
    if (isOurs) sceneView.moveTo(before)
    if (isInPicture(camera, sceneView.shownBoxes)) return
    sceneView.fit(sceneView.shownBoxes)
    sceneView.isRender = true
    this.given = { before, seen: this.seen }
  }
}
