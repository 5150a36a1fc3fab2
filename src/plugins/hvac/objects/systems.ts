/*
 * Moves the parts of an air system to the layers of another system when a step has changed the
 * system they belong to. followAirSystems compares each updated object with its state before the
 * step, lets fittings join their ducts, and then hands all that changed to moveToLayers. That in
 * turn asks movedLayer for the matching layer of the new system. Fittings must be added before the
 * layers are moved, since they take the same path.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { getLayerId } from '#database/layers/layers.ts'
import { isFitting, isRun } from '#plugins/shared/fittings/contacts.ts'
import { ENDS, mouthAt, spokeAt } from '#plugins/shared/fittings/links.ts'
import { getAirDuctSetting, getPipelineLayer } from '../settings/ductSetting.ts'

/** What belongs to an air system. */
export interface OfAirSystem extends DbCustomBlockEntity<any> {
  /** With these parameters. */
  systemIn(props: object): string
  /** Fittings go along with their ducts. */
  takeSystem?(system: string): void
}
const isOfAirSystem = (object: unknown): object is OfAirSystem =>
  typeof object === 'object' && object !== null && 'systemIn' in object

const systemOf = (one: OfAirSystem): string => one.systemIn(one.customedProps)
/**
 * Undefined for what has no earlier state, which therefore doesn't count as changed.
 */
const formerSystem = (one: OfAirSystem): string | undefined =>
  one.originAttrs && one.systemIn(one.originAttrs.customedProps)

/** The layer of the same part of another system. What lies on a layer of its own stays there. */
function movedLayer(layerId: string | undefined, from: string, to: string, changes: PendingChanges) {
  const { drawing } = changes
  const { name } = (layerId ? (drawing.getObject(layerId) as DbLayer | undefined) : undefined) ?? {}
  // Finds the part by the name of its layer within the old system, then looks up the same part in
  // the new one. A layer that isn't listed there is kept.
  const former = getAirDuctSetting(drawing).systemLayers.find(({ category }) => category === from)
  const part = former?.layers.find(({ layerName }) => layerName === name)?.category
  return part ? getLayerId(drawing, getPipelineLayer(to, part, drawing), changes) : layerId
}

/**
 * Custom properties that hold a layer id of their own, beside the layer of the object itself.
 */
const layerKeys = ['midLineLayerId', 'endLineLayerId', 'sideLineLayerId', 'midLayerId', 'endLayerId']

function moveToLayers(one: OfAirSystem, changes: PendingChanges): void {
  const { attrs, originAttrs: before } = one
  const [from, to] = [formerSystem(one), systemOf(one)]
  if (!before || !from) return
  // A layer that differs from the one before the step was chosen in that step, so it is left
  // alone.
  const moved = (layerId: string | undefined, former: unknown) =>
    layerId === former ? movedLayer(layerId, from, to, changes) : layerId
  const customedProps = { ...attrs.customedProps }
  for (const key of layerKeys)
    if (customedProps[key]) customedProps[key] = moved(customedProps[key], before.customedProps[key])
  one.replaceAttrs({ ...attrs, layerId: moved(attrs.layerId, before.layerId), customedProps })
  for (const child of one.childEntities()) {
    const layerId = moved(child.attrs.layerId, child.originAttrs?.layerId)
    // Children that stay where they are aren't written to.
    if (layerId !== child.attrs.layerId) child.replaceAttrs({ ...child.attrs, layerId })
  }
}

/**
 * What gets another air system lies on the layers of that, but for those on which it was put in the same step. A fitting
 * goes along once all its ducts are of one other system.
 */
export function followAirSystems(changes: PendingChanges): void {
  if (changes.isStep === false) return
  const changed = [...changes.updateItems.values()].filter(isOfAirSystem).filter((one) => {
    const former = formerSystem(one)
    return !one.isDestroyed() && former !== undefined && former !== systemOf(one)
  })
  const runs = changed.flatMap((one: DbEntity) => (isRun(one) ? one : []))
  const fittings = runs.flatMap((run) => ENDS.map((end) => mouthAt({ run, end })?.fitting))
  // Two changed ducts may meet at one fitting; the set has it handled once.
  for (const fitting of new Set(fittings)) {
    if (!fitting || !isFitting(fitting) || !isOfAirSystem(fitting) || fitting.locked) continue
    // A fitting whose own system was changed in the step keeps that choice.
    if (changed.includes(fitting)) continue
    const ducts: unknown[] = fitting.joint.mouths.map((_, port) => spokeAt({ fitting, port })?.run)
    // Collects the distinct systems of the connected ducts. With two ducts of one system and a
    // third of another, others isn't empty and the fitting stays as it is.
    const [system, ...others] = new Set(ducts.filter(isOfAirSystem).map(systemOf))
    if (others.length || system === systemOf(fitting)) continue
    fitting.takeSystem?.(system)
    changes.updateEntity(fitting)
    // Joins the list so that the loop below moves its layers too.
    changed.push(fitting)
  }
  for (const one of changed) moveToLayers(one, changes)
}
