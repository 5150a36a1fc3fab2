import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { type Change, toActions } from '#database/commit/records/changes.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { enterTable } from '#database/core/tables/tables.ts'
import { normalizeRadian } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MovableView } from './viewState.ts'

type TurnedView = Pick<
  MovableView,
  'drawing' | 'canvasSize' | 'twistAngle' | 'getTransform' | 'zoomToPoint' | 'updateCursor'
>

/** Turns the plan on the screen, clockwise and in radians. What is in the middle of the canvas stays there. */
export function turnView(view: TurnedView, angle: number): void {
  const { width, height } = view.canvasSize
  const middle = Matrix.create(view.getTransform())
    .inverse()
    .apply({ x: width / 2, y: height / 2 })
  view.twistAngle = normalizeRadian(angle)
  view.zoomToPoint(middle)
  view.updateCursor?.()
}

/** The drawing opens as it was turned, for everybody. Looking at it in another way is no step to undo. */
export function storeTwist({ drawing, twistAngle }: TurnedView, before: number): void {
  if (drawing.mode === DrawingMode.read || drawing.lock || Math.abs(twistAngle - before) < DEFAULT_TOL) return
  const shown = drawing.getCurrentViewPort()
  const attrs = { ...shown.attrs, parent_id: drawing.id, twistAngle: -twistAngle }
  let change: Change = { action: 'update', object: shown }
  if (shown.id) shown.replaceAttrs(attrs)
  else {
    const { cid: _cid, ...made } = attrs
    change = { action: 'create', object: drawing.dataStore.createNormalObject(ObjectNameEnum.Viewport, made) }
    enterTable(drawing, change.object)
  }
  const commandName = 'UpdateViewport'
  queueOf(drawing)
    .commit({ changes: [change], commandName, record: false, silent: true })
    .then(() => drawing.events.onCompleteCommit.dispatch(toActions([change]), commandName))
    .catch((error) => console.warn(error))
}
