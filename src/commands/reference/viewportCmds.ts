/*
 * Makes viewports on a sheet and changes their ratio. Both commands first check that a sheet is
 * active and that the user is not working inside one of its viewports; otherwise they warn and
 * start no jig. The first turns a closed curve into a viewport and removes the curve. The second
 * takes one viewport and a ratio, and what it changes depends on whether the outline is a
 * rectangle.
 */
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import { writeCurve } from '#database/entities/base/curveJson.ts'
import { isDbRect } from '#database/entities/rect/rect.ts'
import { DbViewport } from '#database/entities/viewport/viewport.ts'
import { bboxToRect } from '#geometry/base/bboxMath.ts'
import { AskJig, type Question } from '../framework/stages/askJig.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'

interface Border {
  entity: DbEntity[]
}

/** Picks the closed curve that becomes a window onto the model. */
export class InsertViewportJig extends AskJig<Border> {
  readonly questions: readonly Question<Border>[] = [
    {
      key: 'entity',
      kind: 'objects',
      ask: 'cmd.insertViewport.select',
      // An open or unbounded curve encloses no area that could serve as a window.
      filter: (entity) => isDbCurve(entity) && entity.closed() && !entity.isUnbounded,
      options: { onlySelectByClick: true, maxSelectionCount: 1 },
    },
  ]
  override onPrepare(): void {
    // Starts with nothing selected, and cleanup leaves nothing selected either, so the picked
    // curve does not stay marked.
    this.drawing.selectSet.reset()
    super.onPrepare()
  }
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

const isOnSheet = ({ drawing }: BaseCmd): boolean => {
  const { activeLayout } = drawing
  // An active viewport means that the model is being edited through the sheet, and not the sheet
  // itself.
  if (activeLayout && !activeLayout.activeViewport) return true
  tell('tips.viewport.needsSheet', undefined, 'warning')
  return false
}

export class InsertViewportCmd extends BaseCmd<Border> {
  override initJig(attrs: this['attrs']) {
    return isOnSheet(this) ? new InsertViewportJig({ ...attrs, ableToEditLocked: false }) : undefined
  }

  override onEnd(data?: Border): void {
    const [curve] = data?.entity ?? []
    if (!curve || curve.isDestroyed()) return
    const { drawing } = this
    const { layerId, color, lineType, lineWeight } = curve.attrs
    // The outline is copied as plain data before the curve is destroyed in the transaction.
    const border = JSON.parse(writeCurve(curve))
    void commitChanges(this, 'InsertViewportCmd', [curve], (transaction) => {
      // The bounds of the curve give the viewport its place and size, whatever the shape of the
      // outline.
      const rect = bboxToRect(curve.bbox())
      const made = transaction.newEntity<DbViewport>(ObjectNameEnum.Viewport, {
        ...DbViewport.getDefaultViewportAttrs(drawing, border, rect, { layerId, color, lineType, lineWeight }),
        parent_id: drawing.activeLayout?.id,
        show: true,
        twistAngle: -(this.view.zoom?.modelTwist ?? 0),
        customedProps: {
          frozenLayerIds: drawing.layers.filter(({ attrs }) => attrs.vpFrozen).map(({ selId }) => selId),
        },
      })
      // Set once the viewport exists, because zooming to the whole model is worked out from the
      // viewport's own size.
      made.setProperty('standardScale', 'zoomToFull')
      // It lives on as the outline of the viewport.
      transaction.destroyEntity(curve)
    })
  }
}

interface Ratio {
  model: DbViewport[]
  /** Units of the model for one of the paper. */
  ratio: number
}

export class ChangeLayoutRatioJig extends AskJig<Ratio> {
  readonly questions: readonly Question<Ratio>[] = [
    {
      key: 'model',
      kind: 'objects',
      ask: 'cmd.changeLayoutRatio.select',
      filter: (entity) => entity instanceof DbViewport && entity.isLinkModelView(),
      options: { maxSelectionCount: 1 },
      takesSelected: true,
    },
    {
      key: 'ratio',
      kind: 'number',
      // Shows the present ratio as a guide, with the decimals set for the drawing or else two.
      // Before a viewport is chosen the place stays empty.
      ask: ({ model }) =>
        this.text('cmd.changeLayoutRatio.ratio', {
          ratio: model ? model[0].ratio.toFixed(this.drawing.systemVariable.linearPrecision ?? 2) : '',
        }),
      // Zero, negative numbers and NaN are refused, as the ratio is divided by further on.
      refuse: (ratio: number) => (ratio > 0 ? undefined : 'noun.inputErr'),
    },
  ]
}

export class ChangeLayoutRatioCmd extends BaseCmd<Ratio> {
  override initJig(attrs: this['attrs']) {
    return isOnSheet(this) ? new ChangeLayoutRatioJig({ ...attrs, ableToEditLocked: false }) : undefined
  }

  override onEnd(data?: Ratio): void {
    const [viewport] = data?.model ?? []
    if (!data?.ratio || !viewport || viewport.isDestroyed()) return
    // Read before the viewport is scaled, so the new values are worked out from the old ones and
    // not from a half-changed state.
    const { innerHeight, height, center } = viewport.attrs
    // Going from ratio 10 to 20 gives 2. A rectangle then shrinks to half its size and keeps
    // innerHeight; any other outline keeps its size and doubles innerHeight.
    const change = data.ratio / viewport.ratio
    this.drawing.selectSet.reset()
    void commitChanges(this, 'ChangeLayoutRatioCmd', [viewport], (transaction) => {
      // A rectangle goes on showing the same part of the model; any other outline stays, and shows more or less of it.
      const isRect = isDbRect(viewport.getBorderEntity())
      if (isRect) viewport.scale(center, 1 / change)
      // The stored scale is the inverse of the ratio: paper units for one of the model, so ratio
      // 20 is kept as 0.05.
      const scale = 1 / data.ratio
      viewport.replaceAttrs({
        ...viewport.attrs,
        customScale: scale,
        standardScale: scale,
        height: isRect ? height / change : height,
        innerHeight: isRect ? innerHeight : innerHeight * change,
      })
      transaction.updateEntity(viewport)
    })
  }
}
