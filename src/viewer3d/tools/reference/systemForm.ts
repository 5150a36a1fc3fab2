import { Euler, MathUtils, Matrix4, Quaternion, Vector3 } from 'three'
import { eulerOf } from './forms.ts'

export const AXES = ['X', 'Y', 'Z'] as const
export type AxisName = (typeof AXES)[number]

/** From the second point to the first; a direction that wasn't chosen has none. */
export interface Direction {
  p1: Vector3
  p2: Vector3
}

/** How a coordinate system came about. */
export interface SystemForm {
  originPos: Vector3
  /** Which axis the first direction sets. */
  directional: AxisName
  /** Which axis the second one turns to its side. */
  project: AxisName
  first?: Direction
  second?: Direction
  /** Along its own axes. */
  offset: Vector3
  /** Degrees, one turn after the other about its own x, y and z. */
  rotation: Vector3
}

const unit = { X: new Vector3(1, 0, 0), Y: new Vector3(0, 1, 0), Z: new Vector3(0, 0, 1) } as const

/** Length of a direction that is none. */
const NONE = 1e-6

export const worldForm = (): SystemForm => ({
  ...{ originPos: new Vector3(), offset: new Vector3(), rotation: new Vector3() },
  ...{ directional: 'X', project: 'Y' },
})

/** As something stands that has all its axes. */
export function formAt(position: Vector3, quaternion: Quaternion): SystemForm {
  const along = (axis: AxisName) => ({
    p1: unit[axis].clone().applyQuaternion(quaternion).add(position),
    p2: position.clone(),
  })
  return { ...worldForm(), originPos: position.clone(), first: along('X'), second: along('Y') }
}

function unitOf(direction?: Direction): Vector3 | undefined {
  const way = direction?.p1.clone().sub(direction.p2)
  return way && way.length() > NONE ? way.normalize() : undefined
}

/** What is left of the second direction beside the first. */
function beside(first: Vector3, second?: Vector3): Vector3 | undefined {
  const rest = second?.clone().addScaledVector(first, -first.dot(second))
  return rest && rest.length() > NONE ? rest.normalize() : undefined
}

/** Whether both directions can be had at once. */
export function isSound({ first, second }: Pick<SystemForm, 'first' | 'second'>): boolean {
  const [a, b] = [unitOf(first), unitOf(second)]
  return (!first || !!a) && (!second || !!b) && !(a && b && !beside(a, b))
}

/** As the chosen directions turn it. */
export function baseTurn({ first, second, directional, project }: SystemForm): Quaternion {
  const x = unitOf(first)
  const y = x ? beside(x, unitOf(second)) : unitOf(second)
  if (!x || !y) {
    const [axis, way] = x ? [directional, x] : [project, y]
    return way ? new Quaternion().setFromUnitVectors(unit[axis], way) : new Quaternion()
  }
  const third = AXES.find((axis) => axis !== directional && axis !== project) as AxisName
  const z = x.clone().cross(y)
  // Right-handed, whichever axes were chosen.
  if (unit[directional].clone().cross(unit[project]).dot(unit[third]) < 0) z.negate()
  const ways = { [directional]: x, [project]: y, [third]: z } as Record<AxisName, Vector3>
  return new Quaternion().setFromRotationMatrix(new Matrix4().makeBasis(ways.X, ways.Y, ways.Z))
}

/** Where it stands. */
export function standingOf(form: SystemForm): { position: Vector3; quaternion: Quaternion } {
  const quaternion = baseTurn(form).multiply(new Quaternion().setFromEuler(eulerOf(form.rotation)))
  return { position: form.offset.clone().applyQuaternion(quaternion).add(form.originPos), quaternion }
}

/** The same place without an offset, so that it can be turned there. */
export const settled = (form: SystemForm): SystemForm => ({
  ...form,
  originPos: standingOf(form).position,
  offset: new Vector3(),
})

/** Moves it to a point. */
export function movedTo(form: SystemForm, point: Vector3): SystemForm {
  const offset = point.clone().sub(form.originPos).applyQuaternion(standingOf(form).quaternion.invert())
  return { ...form, offset }
}

/** Turns it where it stands. */
export function turnedTo(form: SystemForm, quaternion: Quaternion): SystemForm {
  const { x, y, z } = new Euler().setFromQuaternion(baseTurn(form).invert().multiply(quaternion))
  const [a, b, c] = [x, y, z].map(MathUtils.radToDeg)
  return { ...settled(form), rotation: new Vector3(a, b, c) }
}
