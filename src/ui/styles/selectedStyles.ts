import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import { tell } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { readPath } from '#database/core/objects/properties.ts'
import { ownStyles } from '#database/styles/tables.ts'

type Styled = DbEntity & {
  getDimStyleIdKey?(): string
  getMlLeaderStyleIdKey?(): string
  updateDimensionByStyle?(): void
}

/** By which method an entity tells where the name of such a style stands in its record. */
export type StyleKey = 'getDimStyleIdKey' | 'getMlLeaderStyleIdKey'

/** What the step is called. */
const steps: Readonly<Record<StyleKey, string>> = {
  getDimStyleIdKey: 'updateDimStyleId',
  getMlLeaderStyleIdKey: 'updateMLeaderStyleId',
}

const styledIn = (drawing: DbDrawing, key: StyleKey): Styled[] =>
  (drawing.selectSet.data as Styled[]).filter((entity) => entity[key])

/** The style that all selected objects of its kind have, or none; with none of them selected the current one. */
export function shownStyle(drawing: DbDrawing, styles: readonly DbObject[], key: StyleKey): string | undefined {
  const own = ownStyles(drawing, styles)
  const selected = styledIn(drawing, key)
  if (!selected.length) return own.find((style) => drawing.choices.isCurrent(style))?.selId ?? ''
  const standard = own.find(({ attrs }) => attrs.standard)?.selId
  const ids = new Set(selected.map((entity) => readPath(entity.attrs, entity[key]?.() ?? '') || standard))
  return ids.size === 1 ? ([...ids][0] as string | undefined) : undefined
}

/** Gives the selected objects of its kind the style, in one step. False when there are none. */
export function assignStyle(drawing: DbDrawing, view: ViewHost, key: StyleKey, styleId: string): boolean {
  const selected = styledIn(drawing, key)
  if (!selected.length) return false
  const changed = selected.filter((entity) => entity.editable && !entity.locked)
  const left = selected.length - changed.length
  if (left) tell('tips.property.locked', { count: left }, 'warning')
  void commitChanges({ drawing, view }, steps[key], changed, (transaction) => {
    for (const entity of changed) {
      entity.setProperty('styleId', styleId)
      entity.updateDimensionByStyle?.()
      transaction.updateEntity(entity)
    }
  })
  return true
}
