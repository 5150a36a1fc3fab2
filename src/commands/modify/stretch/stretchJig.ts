/*
 * Turns the windows and clicks of a selection into a stretch and previews it. On selection
 * planStretch divides the entities into those that move whole and those of which only some points
 * move. Base point and offset are then asked for by MoveJig, which gets its preview and result
 * from the overrides here. Both groups and the dimensions tied to them follow the same offset, and
 * cleanup undoes what the preview did to the view.
 */
import type { DbEntity, SelectPoint } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { applyMotions } from '../../framework/previews/motion.ts'
import { SELECT } from '../../framework/stages/selectThenActJig.ts'
import { withPassives } from '../../framework/withPassives.ts'
import { ChangedCopies } from '../changedCopies.ts'
import { type MoveData, MoveJig } from '../move/moveJig.ts'
import { planStretch } from './plan.ts'

export interface StretchData extends MoveData {
  /** Of what stays in part where it is, the points that move. */
  parts: ReadonlyMap<DbEntity, SelectPoint[]>
}

/** Windows say which points move; the rest is asked as for moving. */
export class StretchJig extends MoveJig<StretchData> {
  protected override readonly takesPassives = false
  /**
   * The plan works with rectangles, so a selection by free outline would give it nothing to go by.
   */
  override selectionOptions = { noLasso: true }
  private parts = new Map<DbEntity, SelectPoint[]>()
  private readonly stretched = new ChangedCopies(this.drawing)
  /** Dimensions whose former numbers would lie under the new ones. */
  private hidden: DbEntity[] = []

  override onStartStage(stage: number, repeat?: boolean): void {
    super.onStartStage(stage, repeat)
    // Comes after the base class, so that this prompt is the one that remains.
    if (stage === SELECT) this.setMessage(this.text('cmd.stretch.select'))
  }

  override onSelected(entities: DbEntity[]): void {
    const { windows, pickedLists } = this.drawing.selectSet
    const { whole, parts } = planStretch(entities, { windows, picked: new Set(pickedLists.flat()) })
    this.moved = withPassives(whole, 'stretchCmd')
    // What goes along with a whole entity may also have points in a window. Left in both groups,
    // it would be moved and then stretched by the same offset again.
    for (const entity of this.moved) parts.delete(entity)
    this.parts = parts
    // Needs both groups in their final form, because dimensions have to follow stretched entities
    // as well as moved ones.
    this.associatedDimensions.collect([...this.moved, ...parts.keys()])
    this.modelContainer.setChildren(this.moved)
    this.stretched.setSources([...parts.keys()])
  }

  protected override resultOf(offset: Point): StretchData {
    return { models: this.moved, parts: this.parts, offset }
  }

  protected override preview(offset: Point): void {
    const change = (copy: DbEntity, origin: DbEntity) => {
      // The lookup goes by the original, as the map does not know the copies. Whatever has no
      // points listed is translated whole.
      const points = this.parts.get(origin)
      if (points) copy.updateStretchModel(points, offset)
      else applyMotions(copy, [{ translate: offset }])
    }
    this.modelContainer.show([{ translate: offset }])
    this.stretched.show(change)
    this.associatedDimensions.preview(change, true)
    // Must follow the preview of the dimensions, whose shown list it reads. Once something is
    // hidden this is not repeated; while the list is empty, each preview tries again.
    if (!this.hidden.length) this.hideFormer()
  }

  private hideFormer(): void {
    const dimensions = [...this.parts.keys()].filter((entity) => entity.isDimension)
    // The list is kept because cleanup has to set the opacity of exactly these entities back to 0.
    this.hidden = [...this.associatedDimensions.shown, ...dimensions]
    if (this.hidden.length) this.view.onSetModelRenderOpacity(this.hidden, 100)
  }

  override cleanup(): void {
    this.stretched.clear()
    if (this.hidden.length) this.view.onSetModelRenderOpacity(this.hidden, 0)
    super.cleanup()
  }
}
