/*
 * Lets the user pick column outlines, builds their ties by themselves and places that layout at a
 * chosen point. The jig has two stages: Enter ends the selection and builds the ties as a preview,
 * then a click or a typed point sets them down. The shapes keep the coordinates they were built
 * at; during placing just the preview's container moves, and the shift is applied to the shapes at
 * the end. The command then draws the result and stores the chosen layers.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { transformItems } from '#geometry/polyline/items.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import { getWallPillarSetting } from '../../../settings/settings.ts'
import { previewsOf, queueDrawn } from '../../../shared/drawn.ts'
import {
  type DetailLayers,
  detailLayerFields,
  layersFor,
  settingToChange,
  storeDetailLayers,
  withDetailLayers,
} from '../detailLayers.ts'
import type { PolylineShape } from '../rebar.ts'
import { outlineLayers, type OutlineParams, OutlinesJig } from './outlinesJig.ts'
import { cornerOf, getLayoutEntity } from './tendonLayout.ts'

interface LayoutParams extends OutlineParams {
  lineWidth: number
  zoomFactor: number
}
interface HoopBarLayout {
  layoutEnt: PolylineShape[]
  wallColuLayerSetting: DetailLayers
}

const ORIGIN = { x: 0, y: 0 }
/** The stage behind the selection. */
const PLACE = 1

/**
 * Returns new shapes and leaves the given ones as they are.
 */
const moved = (shapes: readonly PolylineShape[], by: Point): PolylineShape[] =>
  shapes.map((shape) => ({ ...shape, dataArray: transformItems(shape.dataArray, new Matrix().translate(by)) }))

class hoopBarLayoutJig extends OutlinesJig<LayoutParams, HoopBarLayout> {
  readonly fields: readonly ParamField<LayoutParams>[] = [
    {
      field: 'lineWidth',
      message: 'structure.bars.tieWidth',
      kind: 'linear-unit',
      min: 0,
      default: getWallPillarSetting(this.drawing).HTSZ.stirrupLineWeight,
    },
    { field: 'zoomFactor', message: 'structure.bars.zoom', kind: 'number', min: 0.01, max: 100, default: 1 },
    ...detailLayerFields(this, outlineLayers),
  ]
  private outlines: readonly DbEntity[] = []
  /**
   * In the coordinates of the outlines, whatever place the preview is shown at.
   */
  private layoutEnt: PolylineShape[] = []
  /** The point of the layout that is at the pointer. */
  private startBasePt: Point = ORIGIN
  /**
   * While true, the next point becomes the base point instead of ending the jig.
   */
  private isSelectBasePt = false
  private at: Point = ORIGIN
  /** How far the layout is shown from where it was built. */
  private offset: Point = ORIGIN

  /**
   * Narrower than the base class, which takes closed outlines from other layers too.
   */
  protected override isOutline(entity: DbEntity): boolean {
    return this.isOn('wallColProfile', entity) && super.isOutline(entity)
  }

  /** Where the outlines stand nothing would be seen of it. */
  protected showDetails(): void {
    // The base class also calls this during selection, when the ties would lie on top of the
    // outlines. In the placing stage it serves changed values, such as another line width or zoom.
    if (this.currentStage !== PLACE) return
    this.hang()
    this.update()
  }

  private handelEnts(): void {
    const { drawing, outlines, detailLayers } = this
    const hoopTendons = layersFor('hoopTendons', drawing, detailLayers)
    this.layoutEnt = getLayoutEntity({ ...this.params, drawing, outlines, hoopTendons })
  }
  private hang(): void {
    this.handelEnts()
    const { drawing, layoutEnt } = this
    // Scaling moves the ties, so each rebuild takes the base point anew from the lower left corner
    // along the user's axes.
    this.startBasePt = cornerOf(layoutEnt, this.view.coordinate.currentAngle)
    const look = { color: 'ByLayer', parent_id: drawing.id }
    this.modelContainer.setChildren(
      previewsOf(layoutEnt).map(({ typeName, ...attrs }) =>
        drawing.createPreviewEntity(typeName, { ...look, ...attrs }),
      ),
    )
  }

  override onStartStage(stage: number): void {
    if (stage < PLACE) {
      super.onStartStage(stage)
      return
    }
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    // Starting the stage again shows the message that fits the changed flag.
    const handle = () => {
      this.isSelectBasePt = true
      this.resetStage(PLACE)
    }
    const base = { intlId: 'noun.point.base', abbreviation: 'B', skipEnter: true, handle }
    if (this.isSelectBasePt) this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.base' }))
    else this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.insert' }), [base])
  }
  override onUpdate(stage: number): void {
    const point = stage === PLACE ? this.acquirePoint()?.point : undefined
    if (!point) return
    this.at = point
    // The layout stands still while its base point is picked, so that the pointer can reach a
    // point on it. The offset must keep its value for onStopStage.
    if (this.isSelectBasePt) return
    this.offset = sub(point, this.startBasePt)
    this.modelContainer.setPosition(this.offset)
  }
  /**
   * Enter ends the selection but can't place the layout.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    return stage < PLACE ? super.canMoveToNextStage(stage, source) : source === 'click' || !!this.values.typed
  }
  override onStopStage(stage: number): void {
    const { at, startBasePt } = this
    if (stage < PLACE) {
      this.outlines = this.drawing.selectSet.data
      this.drawing.selectSet.reset()
      this.hang()
      // Without ties there is nothing to place, so the user is sent back to the selection with a
      // hint.
      if (this.layoutEnt.length) return
      this.resetStage(0)
      this.setHint(this.text('structure.bars.noRoom'))
    } else if (this.isSelectBasePt) {
      this.isSelectBasePt = false
      // Leads the picked point back to where the layout was built. With the corner at (100, 0)
      // shown at (500, 200), the offset is (400, 200). Picking (530, 210) gives the base point
      // (130, 10), and inserting at (1000, 0) then moves the shapes by (870, -10).
      this.startBasePt = sub(at, this.offset)
      this.resetStage(PLACE)
    } else this.end({ layoutEnt: moved(this.layoutEnt, sub(at, startBasePt)), wallColuLayerSetting: this.detailLayers })
  }
}

/** Draws the ties of columns once more, by themselves. */
export default class HoopBarLayoutCmd extends ArchCmd<HoopBarLayout> {
  protected readonly label = 'HoopBarLayoutCmd'

  override initJig(attrs: this['attrs']) {
    return new hoopBarLayoutJig(withDetailLayers(attrs, this.drawing))
  }
  override onEnd(opts?: HoopBarLayout): void {
    // Without a result the drawing and its settings stay as they are.
    if (!opts) return
    const { layoutEnt, wallColuLayerSetting: layers } = opts
    void this.commit(
      (transaction) => {
        // Drawn without the columnDetail mark, so formerDetail doesn't take these ties for a
        // column's detail and a later build leaves them alone.
        queueDrawn(transaction, layoutEnt)
        storeDetailLayers(transaction, layers)
      },
      settingToChange(layers, this.drawing),
    )
  }
}
