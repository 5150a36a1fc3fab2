import { Euler, LineDashedMaterial, MathUtils, Matrix4, Quaternion, Vector3 } from 'three'
import { midpoint } from '../../brep/space/vectors.ts'
import { highLightColor } from '../../model/colors.ts'
import { POINT_TYPE } from '../../model/kinds.ts'
import type { EdgeLine, FaceMesh, ModelObject } from '../../model/meshData.ts'
import { createFace, createLineSegments, createPoint } from '../../viewer/drawnMarks.ts'

/** As stored records tell them. */
export const REFERENCE = { POINT: 1, AXIS: 2, PLANE: 3 } as const
export type ReferenceType = (typeof REFERENCE)[keyof typeof REFERENCE]

/** A reference point, axis or plane: where it was built, and how it was moved and turned from there. */
export interface ReferenceForm {
  referenceType: ReferenceType
  /** The construction that it came from. */
  passType: string
  /** The point; the ends of the axis; the middle of the plane, from there its width and its height. */
  originPoints: Vector3[]
  offset: Vector3
  /** Degrees. */
  rotation: Vector3
  /** Of two compared models the one on which it was built. */
  model?: 0 | 1
}

const PLANE_COLOR = { apply: '#EAC9B7', click: '#B7E4B7' } as const
/** Pixels. */
const DASH = { dashSize: 9, gapSize: 4 }

export const eulerOf = ({ x, y, z }: { x: number; y: number; z: number }): Euler =>
  new Euler(MathUtils.degToRad(x), MathUtils.degToRad(y), MathUtils.degToRad(z))

/** How a plane lay before it was turned. */
function planeTurn([middle, side, top]: readonly Vector3[]): Quaternion {
  const [x, y] = [side, top].map((end) => end.clone().sub(middle).normalize())
  return new Quaternion().setFromRotationMatrix(new Matrix4().makeBasis(x, y, x.clone().cross(y)))
}

/** Axes turn about their middle. */
function placeOf({ referenceType, originPoints, offset, rotation }: ReferenceForm) {
  const [first, second] = originPoints
  const turn = eulerOf(rotation)
  if (referenceType === REFERENCE.PLANE) {
    const { x, y, z } = new Euler().setFromQuaternion(planeTurn(originPoints))
    turn.set(turn.x + x, turn.y + y, turn.z + z)
  }
  const origin = referenceType === REFERENCE.AXIS ? midpoint(first, second) : first
  return {
    position: origin.clone().add(offset),
    quaternion: referenceType === REFERENCE.POINT ? new Quaternion() : new Quaternion().setFromEuler(turn),
  }
}

/** The same, carried along by what it was built on. */
export function carried(form: ReferenceForm, way: Matrix4): ReferenceForm {
  const { referenceType, originPoints } = form
  const { position, quaternion } = placeOf(form)
  const origin = referenceType === REFERENCE.AXIS ? midpoint(originPoints[0], originPoints[1]) : originPoints[0]
  const turn = referenceType === REFERENCE.PLANE ? quaternion.multiply(planeTurn(originPoints).invert()) : quaternion
  const standing = originPoints.map((point) => point.clone().sub(origin).applyQuaternion(turn).add(position))
  return {
    ...form,
    originPoints: standing.map((point) => point.applyMatrix4(way)),
    offset: new Vector3(),
    rotation: new Vector3(),
  }
}

/** Brings an object to where its form says. */
export function placeObject(object: ModelObject, form: ReferenceForm): void {
  const { position, quaternion } = placeOf(form)
  object.position.copy(position)
  object.quaternion.copy(quaternion)
  object.updateMatrixWorld()
  // Measured like a face of the model.
  if (form.referenceType === REFERENCE.PLANE)
    object.measureData = { loc: position, center: position, vDir: new Vector3(0, 0, 1).applyQuaternion(quaternion) }
}

function createAxis([start, end]: readonly Vector3[], color: string): EdgeLine {
  const middle = midpoint(start, end)
  const line = createLineSegments(start.clone().sub(middle), end.clone().sub(middle))
  line.material.dispose()
  const material = new LineDashedMaterial({ color, depthTest: false, transparent: true, ...DASH })
  line.material = material
  line.renderOrder = 2
  line.onBeforeRender = (_renderer, _scene, camera) => {
    material.scale = (camera as typeof camera & { zoom: number }).zoom
  }
  return Object.assign(line, { specificType: 'line' })
}

function createPlane([middle, side, top]: readonly Vector3[], color: string): FaceMesh {
  const box = { x: middle.distanceTo(side), y: middle.distanceTo(top) }
  const plane = createFace({ color, opacity: 0.5, box })
  // It may lie in a face of the model, and others behind it.
  Object.assign(plane.material, {
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -1,
    polygonOffsetUnits: -4,
  })
  return Object.assign(plane, { specificType: 'plane', isReferencePlane: true, originColor: color })
}

/** What one sees of a form: as it is being made, or applied. */
export function createObject(form: ReferenceForm, kind: 'click' | 'apply'): ModelObject {
  const { referenceType, originPoints } = form
  const color = highLightColor[kind]
  const object: ModelObject =
    referenceType === REFERENCE.POINT
      ? Object.assign(createPoint(new Vector3(), color) as FaceMesh, { specificType: POINT_TYPE.POINT })
      : referenceType === REFERENCE.AXIS
        ? createAxis(originPoints, color)
        : createPlane(originPoints, PLANE_COLOR[kind])
  placeObject(object, form)
  return object
}
