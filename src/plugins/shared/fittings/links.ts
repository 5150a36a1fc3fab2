import type { DbEntity } from '#database/core/objects/entity.ts'
import { dot, samePoint } from '#geometry/base/vec.ts'
import { type End, endPoint, leaving } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { isNamed, linked } from '../lines/contacts.ts'
import { type Fitting, isFitting, isRun, type Mouth, type Run } from './contacts.ts'

export const ENDS: readonly End[] = ['start', 'end']

/** A run at the end with which it is in a mouth. */
export interface Spoke {
  run: Run
  end: End
}
/** A mouth of a fitting by its place among the others. */
export interface Port {
  fitting: Fitting
  port: number
}

/** Angles of which nobody sees that they differ have sines that differ by less. */
export const SAME_WAY = 1e-4

/** What has to be left of a run. */
export const SHORTEST = 1

export const mouthOf = ({ fitting, port }: Port): Mouth => fitting.joint.mouths[port]

const names = (id: string | undefined, entity: DbEntity): boolean => id !== undefined && isNamed([id], entity)

/** Where a run or another fitting is tied to it. */
const portFor = (fitting: Fitting, partner: DbEntity): Port | undefined => {
  const port = fitting.joint.mouths.findIndex(({ partnerId }) => names(partnerId, partner))
  return port < 0 ? undefined : { fitting, port }
}

/** The mouth in which a run ends. Both have to name each other. */
export function mouthAt({ run, end }: Spoke): Port | undefined {
  const fitting = linked(run, run.partnerId(end))
  return isFitting(fitting) ? portFor(fitting, run) : undefined
}

export function spokeAt({ fitting, port }: Port): Spoke | undefined {
  const run = linked(fitting, fitting.joint.mouths[port].partnerId)
  const end = isRun(run) && ENDS.find((one) => names(run.partnerId(one), fitting))
  return end ? { run: run as Run, end } : undefined
}

/** The mouth of another fitting that begins where this one ends. */
export function nextAt({ fitting, port }: Port): Port | undefined {
  const next = linked(fitting, fitting.joint.mouths[port].partnerId)
  return isFitting(next) ? portFor(next, fitting) : undefined
}

export const isFree = (port: Port): boolean => !spokeAt(port) && !nextAt(port)

/** Whether a run ends in the mouth and goes on in its direction. */
export const isIn = ({ run, end }: Spoke, { point, way }: Mouth): boolean =>
  samePoint(endPoint(run.axis, end), point, JOINT) && dot(leaving(run.axis, end), way) > 1 - SAME_WAY

export const facing = (a: Mouth, b: Mouth): boolean =>
  samePoint(a.point, b.point, JOINT) && dot(a.way, b.way) < SAME_WAY - 1

export function setPartner({ fitting, port }: Port, partnerId: string | undefined): void {
  const { center, mouths } = fitting.joint
  fitting.setJoint({ center, mouths: mouths.with(port, { ...mouths[port], partnerId }) })
}
