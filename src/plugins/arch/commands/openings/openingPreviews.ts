import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbCustomDoorWindow } from '../../objects/opening/opening.ts'
import type { OpeningParams } from '../../objects/opening/openingProps.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { isWindow, makeOpening, type NewOpening } from './newOpenings.ts'

interface Shown {
  entity: DbCustomDoorWindow
  from: NewOpening
}

/** The same but for its place, which is all that changes while the pointer moves along a wall. */
const isAlike = (a: NewOpening, b: NewOpening): boolean =>
  a.symbolId === b.symbolId &&
  a.sy === b.sy &&
  Object.entries(b.customedProps).every(([key, value]) => a.customedProps[key as keyof OpeningParams] === value)

/** The openings at the pointer. They look as they will in the drawing, or red where they can't stay. */
export class OpeningPreviews {
  private shown: Shown[] = []

  constructor(private readonly drawing: DbDrawing) {}

  get isEmpty(): boolean {
    return !this.shown.length
  }

  show(openings: readonly NewOpening[], isRefused = false): void {
    const { drawing, shown } = this
    const color = isRefused ? DEFAULT_COLOR.red : DEFAULT_COLOR.byLayer
    openings.forEach((opening, i) => {
      const { entity, from } = shown[i] ?? {}
      if (!entity || !from || !isAlike(from, opening)) {
        if (entity) this.hide([entity])
        const layer = createPreviewLayerByFunction(
          LayerTranslateKeyEnum[isWindow(opening) ? 'WINDOW' : 'DOOR'],
          drawing,
        )
        const made = makeOpening(drawing, { ...opening, color }, { layerId: layer.selId }, true)
        drawing.addEntity(made)
        shown[i] = { entity: made, from: opening }
        return
      }
      const { position, rotate } = opening
      const sx = Math.sign(opening.sx) * Math.abs(entity.attrs.sx)
      entity.replaceAttrs({ ...entity.attrs, position, rotate, sx, color })
      entity.adjustDoorWindowTag()
      drawing.updateEntity(entity)
    })
    this.hide(shown.splice(openings.length).map(({ entity }) => entity))
  }
  clear(): void {
    this.show([])
  }
  /** The lists of the drawing never held them. */
  private hide(entities: DbCustomDoorWindow[]): void {
    if (entities.length) this.drawing.events.onDestroyEntity.dispatch(entities)
  }
}
