import { Quaternion, Vector3 } from 'three'
import type { BasicSceneView, CameraStep } from '../basicSceneView.ts'
import { fitBoxes } from '../camera/fitBox.ts'

export const FACES = ['front', 'back', 'left', 'right', 'top', 'bottom'] as const
/** Front or back, top or bottom, right or left. */
export const CORNERS = ['ftr', 'ftl', 'fbr', 'fbl', 'btr', 'btl', 'bbr', 'bbl'] as const
export type ViewName = (typeof FACES)[number] | (typeof CORNERS)[number]

/** Arrows round the cube. They turn the view on from where it stands. */
export const TURNS = ['Tup', 'Tdown', 'Tleft', 'Tright', 'Tclockwise', 'Tcounterclockwise'] as const
export type TurnName = (typeof TURNS)[number]

const z = new Vector3(0, 0, 1)

/** Where a view is seen from, and what is up in it. */
export interface Sight {
  direction: Vector3
  up: Vector3
}

const faceDirections = {
  front: [0, -1, 0],
  back: [0, 1, 0],
  left: [-1, 0, 0],
  right: [1, 0, 0],
  top: [0, 0, 1],
  bottom: [0, 0, -1],
} as const

export function sightOf(name: ViewName): Sight {
  if (name === 'top' || name === 'bottom')
    return { direction: new Vector3(...faceDirections[name]), up: new Vector3(0, name === 'top' ? 1 : -1, 0) }
  const direction =
    name in faceDirections
      ? new Vector3(...faceDirections[name as keyof typeof faceDirections])
      : new Vector3(name[2] === 'r' ? 1 : -1, name[0] === 'f' ? -1 : 1, name[1] === 't' ? 1 : -1).normalize()
  return { direction, up: z.clone().addScaledVector(direction, -direction.z).normalize() }
}

/** The same sight of something that was turned. */
export const turnedBy = ({ direction, up }: Sight, turn: Quaternion): Sight => ({
  direction: direction.clone().applyQuaternion(turn),
  up: up.clone().applyQuaternion(turn),
})

/** An eighth round the model, or a quarter in the plane of the picture. */
export function turnSight({ direction, up }: Sight, name: TurnName): Sight {
  const turn = new Quaternion()
  if (name === 'Tclockwise' || name === 'Tcounterclockwise')
    turn.setFromAxisAngle(direction, name === 'Tclockwise' ? Math.PI / 2 : -Math.PI / 2)
  else if (name === 'Tup' || name === 'Tdown')
    turn.setFromAxisAngle(up.clone().cross(direction).normalize(), name === 'Tup' ? -Math.PI / 4 : Math.PI / 4)
  else {
    // What stands upright stays so.
    const axis = Math.abs(up.z) > 0.1 ? z.clone().multiplyScalar(Math.sign(up.z)) : up
    turn.setFromAxisAngle(axis, name === 'Tright' ? Math.PI / 4 : -Math.PI / 4)
  }
  return turnedBy({ direction, up }, turn)
}

/** How the camera sees the whole model from there. What has no extent keeps the zoom. */
export function stepTo(view: BasicSceneView, { direction, up }: Sight): CameraStep {
  const reference = view.camera.clone()
  reference.position.copy(direction)
  reference.up.copy(up)
  reference.lookAt(0, 0, 0)
  const { zoom, center = view.controls.target.clone() } = fitBoxes(reference, view.shownBoxes)
  return { pos: center.clone().add(direction), up: up.clone(), tg: center, zoom }
}
