import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type Fitting, isFitting, type Mouth } from '#plugins/shared/fittings/contacts.ts'
import { leftOf, rightOf } from '#plugins/shared/fittings/outline.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { isNamed } from '#plugins/shared/lines/contacts.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { HvacType } from '../../names.ts'
import { type DbFlange, type FlangeParams, isDbFlange } from './flange.ts'
import { scaleIn } from '#plugins/shared/placing/scaleIn.ts'

/** A fitting with a flange at each of its mouths. */
export interface Flanged extends Fitting {
  /** The air system to which they belong. */
  readonly flangeStyle: string
}
const isFlanged = (object: unknown): object is Flanged => isFitting(object) && 'flangeStyle' in object

const isOf = (fitting: Fitting, { customedProps }: DbFlange): boolean =>
  customedProps.fittingId !== undefined && isNamed([customedProps.fittingId], fitting)

/** Those that the drawing holds, where they were before the step. */
function flangesOf(fitting: Fitting): DbFlange[] {
  const { drawing, parentId, joint, formerJoint = joint } = fitting
  const beside = formerJoint.mouths.flatMap(({ point }) => entitiesIn(drawing, parentId, boxAbout(point, JOINT)))
  return [...new Set(beside)].filter(
    (one): one is DbFlange => isDbFlange(one) && !one.isDestroyed() && isOf(fitting, one),
  )
}

/** They are laid anew by themselves when a grip is dragged, and made with a copy. */
export const passiveFlanges = (fitting: Fitting, source?: string): DbFlange[] =>
  source === 'cloneCmd' || source === 'moveVertexCmd' ? [] : flangesOf(fitting)

/** How far they reach beyond the walls, on paper. */
const BEYOND = 0.25

const across = (mouth: Mouth, port: number, { flangeStyle: style, selId: fittingId }: Flanged) =>
  ({ start: rightOf(mouth), end: leftOf(mouth), style, fittingId, port }) satisfies Partial<FlangeParams>

/**
 * Runs before every commit after fittings have found their places: flanges are made with them, lie across their mouths and
 * go with them.
 */
export function followFlanges(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems, drawing } = changes
  const [created, updated, gone] = [createItems, updateItems, destroyItems].map((items) =>
    [...items.values()].filter(isFlanged),
  )
  const moved = updated.filter((fitting) => !fitting.isDestroyed())
  if (!created.length && !moved.length && !gone.length) return
  // What the step makes or moves is in no index yet.
  const fresh = new Map<string | undefined, DbFlange[]>()
  const changed = [createItems, updateItems].flatMap((items) => [...items.values()].filter(isDbFlange))
  for (const flange of changed) {
    const { fittingId } = flange.customedProps
    fresh.set(fittingId, [...(fresh.get(fittingId) ?? []), flange])
  }
  const all = (fitting: Flanged): DbFlange[] => [
    ...flangesOf(fitting),
    ...(fresh.get(fitting.selId) ?? []),
    ...(fresh.get(fitting.cid) ?? []),
  ]
  for (const fitting of gone) for (const flange of all(fitting)) changes.destroyEntity(flange)
  for (const fitting of [...created, ...moved]) {
    const flanges = all(fitting)
    fitting.joint.mouths.forEach((mouth, port) => {
      const place = across(mouth, port, fitting)
      const own = flanges.find(({ customedProps }) => customedProps.port === port)
      if (own) lay(changes, own, place)
      else if (createItems.has(fitting.cid)) {
        const extension = BEYOND * scaleIn(fitting.parentId, drawing)
        const record = { parent_id: fitting.parentId, customedProps: { ...place, extension } }
        changes.newEntityByDbModel(drawing.createNormalEntity(HvacType.FLANGE, record))
      }
    })
  }
}

function lay(changes: PendingChanges, flange: DbFlange, { start, end, style }: Partial<FlangeParams>): void {
  const { customedProps: before } = flange
  if (style === before.style && samePoint(start!, before.start) && samePoint(end!, before.end)) return
  flange.updateCustomedProps((props) => void Object.assign(props, { start, end, style }))
  changes.updateEntity(flange)
}
