/*
 * Lets the user point into closed regions and gathers their outlines until Enter. Normally the
 * regions are computed at once from all active entities; above the entity limit a selection stage
 * comes first and supplies them. Each pointer update looks up the outlines at that place, a click
 * moves them into the picked ones, and Enter hands these to the command. The regions are computed
 * just once per run, so later lookups rely on entities that stay unchanged meanwhile.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbHatch } from '#database/entities/hatch/hatch.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import type { PrepareOptions } from '../../framework/stages/jigLife.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { type Outline, Regions } from './regions.ts'
import { SELECT } from '../../framework/stages/selectThenActJig.ts'

export interface BoundaryData {
  /** The items of a closed polyline each. */
  dataArray: PolylineItem[][]
}

/** Then point follows point. */
const PICK = SELECT + 1

/** Points into closed regions; every region adds its outline and those of its holes. */
export class BoundaryJig extends BaseJig<BoundaryData> {
  /** There is too much in the drawing: the user first selects what bounds the regions. */
  isSelectGenerate = false
  /**
   * Unset until the selection stage has stopped, if there is one.
   */
  private regions?: Regions
  /**
   * The outlines at the pointer as of the last update. The check for a click and the picking both
   * read this field, so an update has to come before them.
   */
  private found: Outline[] = []
  /** By their keys, so that none comes twice. */
  private readonly picked = new Map<string, Outline>()

  override onPrepare(options: PrepareOptions): void {
    const { activeEntities, selectSet } = this.drawing
    this.isSelectGenerate = DbHatch.isLimitMaxEntity(activeEntities)
    options.initialStage = this.isSelectGenerate ? SELECT : PICK
    this.initialStage = options.initialStage
    // The regions have to wait for the selection, and the selection set must not be emptied here,
    // as the next stage collects into it.
    if (this.isSelectGenerate) return
    selectSet.reset()
    this.generateContour(activeEntities)
  }

  private generateContour(entities: readonly DbEntity[]): void {
    this.regions = new Regions(entities, this.view.viewBbox)
  }

  override onStartStage(stage: number): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setIsUseSnapControls(false)
    this.setCursor(stage !== SELECT ? 'cross' : 'rect')
    if (stage !== SELECT) {
      this.setMessage(this.text('cmd.boundary.pickInsidePoint'))
      return
    }
    this.setMessage(this.text('cmd.boundary.tooManyEntityTips'))
    void this.acquireSelectionSet(this.drawing.selectSet.data, undefined, {
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
    })
  }

  override onUpdate(stage: number): void {
    if (stage === SELECT) return
    const point = this.acquirePoint()?.point
    // Without a point or a region the list becomes empty, which also clears away what the previous
    // pointer position had found.
    this.found = (point && this.regions?.at(point)) ?? []
    this.showOutlines('found', this.found)
  }

  private showOutlines(tag: string, outlines: Iterable<Outline>): void {
    const { previewColor: color } = DEFAULT_COLOR
    const records = [...outlines].map(
      ({ dataArray }): PreviewRecord =>
        ({ typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: true, color, lineType: 'Continuous' }) as never,
    )
    this.setPreviewEntities(tag, records)
  }

  /**
   * In the picking stage a step needs a region under the pointer. In the selection stage only
   * Enter counts, and the limit applies again to what was selected, so a selection that is still
   * too large keeps the user there.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage !== SELECT) {
      if (!this.found.length) this.setHint(this.text('cmd.boundary.none'))
      return this.found.length > 0
    }
    if (source !== 'enter') return false
    const isTooMuch = DbHatch.isLimitMaxEntity(this.drawing.selectSet.data)
    if (isTooMuch) this.setHint(this.text('cmd.boundary.tooManyEntityTips'))
    return !isTooMuch
  }

  override onStopStage(stage: number): void {
    if (stage === SELECT) {
      // The entities must be read before the selection set is reset.
      this.generateContour(this.drawing.selectSet.data)
      this.drawing.selectSet.reset()
      return
    }
    // A map keeps the place of a key that is set again, so the polylines are made in the order in
    // which their outlines were first picked.
    for (const outline of this.found) this.picked.set(outline.key, outline)
    this.showOutlines('picked', this.picked.values())
  }

  /** Once something is picked, Enter is the way out. */
  override onEnterEmpty(source?: StepSource): void {
    // Three outcomes: the selection stage leaves Enter to the base class, picked outlines end the
    // command with data, and without them the command is cancelled.
    if (this.currentStage === SELECT) super.onEnterEmpty(source)
    else if (this.picked.size) this.end({ dataArray: [...this.picked.values()].map(({ dataArray }) => dataArray) })
    else this.cancel()
  }

  override cleanup(): void {
    // Leaving during the selection stage skips the reset made when that stage stops, so it is done
    // here too.
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
