import { tell } from '#common/program/notify.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { dot, samePoint, sub } from '#geometry/base/vec.ts'
import type { Fitting, Joint, Mouth } from '#plugins/shared/fittings/contacts.ts'
import { mouthAt, nextAt, type Port, SHORTEST, type Spoke, spokeAt } from '#plugins/shared/fittings/links.ts'
import { endPoint, otherEnd } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { isDbAirDuct } from '../ducts/airDuct.ts'
import { LETTERS } from './fields.ts'

/** What was typed for a mouth. What is tied to it takes it over with the next commit. */
export interface TypedSize {
  port: number
  width?: number
  height?: number
}

/** "widthA" and "thicknessA" for the first end, "thickness" for all. */
export const typedSizes = (values: Readonly<Record<string, unknown>>, count: number): TypedSize[] =>
  LETTERS.slice(0, count).flatMap((letter, port) => {
    const [width, height] = [values[`width${letter}`], values[`thickness${letter}`] ?? values.thickness].map(Number)
    return width > 0 || height > 0 ? { port, ...(width > 0 && { width }), ...(height > 0 && { height }) } : []
  })

/** The height of the duct in a mouth, where there is a rectangular one. */
export function ductHeight(fitting: Fitting, port: number): number | undefined {
  const duct = linked(fitting, fitting.joint.mouths[port].partnerId)
  return isDbAirDuct(duct) ? duct.customedProps.height : undefined
}

function asWide({ fitting, port }: Port, width: number): Joint | undefined {
  const { center, mouths } = fitting.joint
  return fitting.fit(center, mouths.with(port, { ...mouths[port], width }))
}

const farOf = ({ run, end }: Spoke): Spoke => ({ run, end: otherEnd(end) })
const isLeft = (mouth: Mouth, stop: Spoke): boolean =>
  dot(sub(endPoint(stop.run.axis, stop.end), mouth.point), mouth.way) >= SHORTEST

/** Why the ducts of a fitting can't come to its mouths as they are now; nothing when they can. */
function obstacle(fitting: Fitting): string | undefined {
  for (const [port, mouth] of fitting.joint.mouths.entries()) {
    const spoke = spokeAt({ fitting, port })
    if (!spoke) continue
    const { run, end } = spoke
    const isWidened = run.width !== mouth.width
    if (run.locked && (isWidened || !samePoint(endPoint(run.axis, end), mouth.point, JOINT)))
      return 'hvac.fitting.locked'
    const next = isWidened ? mouthAt(farOf(spoke)) : undefined
    if (!next) {
      if (!isLeft(mouth, farOf(spoke))) return 'hvac.fitting.noRoom'
      continue
    }
    // The fitting at its other end becomes larger as well.
    const joint = asWide(next, mouth.width)
    const hasRoom = joint?.mouths.every((one, i) => {
      const other = i === next.port ? undefined : spokeAt({ fitting: next.fitting, port: i })
      return !other || isLeft(one, farOf(other))
    })
    if (!joint || !hasRoom || dot(sub(joint.mouths[next.port].point, mouth.point), mouth.way) < SHORTEST)
      return 'hvac.fitting.noRoom'
  }
  return undefined
}

/** Changes a fitting only when its ducts can follow; otherwise its user is told why not. */
export function changeWithRoom(fitting: Fitting & DbCustomBlockEntity<any>, change: () => void): boolean {
  const before = fitting.attrs
  change()
  const reason = obstacle(fitting)
  if (!reason) return true
  fitting.replaceAttrs(before)
  tell(reason, {}, 'warning')
  return false
}

/** Typed sizes are those of the ducts, or of the fitting that begins in the mouth. */
export function handOnSizes(fitting: Fitting, sizes: readonly TypedSize[], changes: PendingChanges): void {
  for (const { port, width, height } of sizes) {
    const run = spokeAt({ fitting, port })?.run
    const next = nextAt({ fitting, port })
    if (isDbAirDuct(run)) {
      run.updateCustomedProps((props) => {
        if (width) props.width = width
        if (height && props.height) props.height = height
      })
      changes.updateEntity(run)
    } else if (next && width) {
      const joint = asWide(next, width)
      if (!joint) continue
      next.fitting.setJoint(joint)
      changes.updateEntity(next.fitting)
    }
  }
}
