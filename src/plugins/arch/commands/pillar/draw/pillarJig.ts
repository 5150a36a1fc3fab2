/*
 * Makes pillars in two ways, chosen by a setting in the panel. In the first, a pillar follows the
 * pointer, turned to a nearby axis, and each click submits it and starts the same stage again, so
 * the jig runs on until it is cancelled. In the second, closed outlines are selected and Enter
 * ends the jig with one pillar for each. Switching the setting restarts the stage, which sets up
 * the prompts for the other way.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { edgeRecord } from '#geometry/region/record.ts'
import { simpleCurves } from '#geometry/region/track.ts'
import { defaultPillar, SPECIAL } from '../../../objects/pillar/geoPillar.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { axisAngleAt } from '../axisAngle.ts'
import { buildPillar, type PillarSettings, placingFields } from '../pillarParams.ts'
import { isTaken } from '../takenPlaces.ts'

export type NewPillar = ReturnType<typeof buildPillar> & { type: string; pathGraphics?: string }

export interface PlacedPillars {
  pillars: NewPillar[]
  /** The outlines that became pillars. */
  deleteItems: DbEntity[]
}

const { Rect, Circle, Polyline, PolylinePlus, Polygon } = ObjectNameEnum
const outlineKinds: ReadonlySet<string> = new Set([Rect, Circle, Polygon, Polyline, PolylinePlus])

function isOutline(entity: DbEntity): boolean {
  if (!outlineKinds.has(entity.typeName)) return false
  const points = entity.getTessellationPoints()
  // A closed triangle has four points, its first one repeated, so a line that merely goes out and
  // back with three is refused.
  return points.length > 3 && samePoint(points[0], points[points.length - 1])
}

/** One pillar after the other hangs on the pointer; or closed outlines are selected that become pillars. */
export class PillarJig extends ParamsJig<PillarSettings, PlacedPillars> {
  readonly fields = placingFields
  /**
   * The last known place of the pointer, kept so that a changed setting can redraw the pillar
   * there.
   */
  private point?: Point
  /**
   * The way for which the current prompts were set up. It can lag behind the params, and that
   * difference shows that the user switched.
   */
  private isSpecial?: boolean

  // ----- prompts -----

  override onStartStage(): void {
    const { isSpecialPillar } = this.params
    this.isSpecial = isSpecialPillar
    if (isSpecialPillar) this.askOutlines()
    else this.askPlace()
  }
  private askPlace(): void {
    this.setCursor('rectCross0')
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      HideDynamicInputInfo: true,
      PressEnterToCancelJig: true,
    })
    this.updateOrthogonality(false)
    this.view.snapUtil.enableSnapOptions?.([OsnapEnum.nearest, OsnapEnum.intersection])
    this.setMessage(this.text('arch.pillar.specifyInsertPoint'))
  }
  private askOutlines(): void {
    // Takes away the pillar that may still hang on the pointer from the other way.
    this.setPreviewEntity('pillar')
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('arch.pillar.type.pickPllineToPillar'))
    void this.acquireSelectionSet([], undefined, {
      filterFunction: (entity) => !entity.locked && isOutline(entity),
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
      isReset: true,
    })
  }

  protected override onParamsChanged(changes: Partial<PillarSettings>): void {
    if (!this.isRunning) return
    // Starting the stage again brings the other prompts. While outlines are being selected, other
    // changes need no redraw, as the params are read on Enter.
    if (this.params.isSpecialPillar !== this.isSpecial) this.resetStage(0)
    else if (!this.isSpecial) super.onParamsChanged(changes)
  }

  // ----- one by one -----

  private get pillar(): NewPillar | undefined {
    // Built anew at each reading from the current params, place and view, so the preview and the
    // placed pillar follow the same rules. Until the pointer has had a place there is none.
    const { point, params, view, drawing } = this
    if (!point) return undefined
    const angle = axisAngleAt(drawing, point, view.getSelectRect(point).width / 2)
    return buildPillar(params, point, angle, view.coordinate.currentRotate)
  }

  override onUpdate(): void {
    if (this.isSpecial) return
    // Without a point from the pointer the previous one stays.
    this.point = this.acquirePoint()?.point ?? this.point
    const { pillar, drawing } = this
    if (!pillar) return
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.PILLAR, drawing)
    const look = { layerId, color: 'ByLayer', lineType: 'ByLayer', parent_id: drawing.id }
    this.setPreviewEntity('pillar', { typeName: ArchObjectNameEnum.Pillar, ...look, ...pillar })
  }

  // ----- steps -----

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (this.isSpecial) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    // A typed value can place the pillar as a click does, provided there is one.
    return (source === 'click' || Boolean(this.values.typed)) && this.pillar !== undefined
  }

  override onStopStage(): void {
    if (this.isSpecial) {
      this.end(this.fromOutlines())
      return
    }
    // The cast holds because the step is refused while there is no pillar.
    const pillar = this.pillar as NewPillar
    const isOnOther = isTaken(this.drawing, pillar)
    // Submitted without ending the jig; the stage starts again whether or not the place was taken.
    if (!isOnOther) void this.submit({ pillars: [pillar], deleteItems: [] })
    this.resetStage(0)
    if (isOnOther) this.setHint(this.text('arch.pillar.errorTips'))
  }

  private fromOutlines(): PlacedPillars {
    // Outlines can be erased between selection and Enter; those give no pillar and mustn't be
    // destroyed again.
    const deleteItems = this.drawing.selectSet.data.filter((entity) => !entity.isDestroyed())
    const { material, height, hatchVisible } = this.params
    const pillars = deleteItems.map((entity): NewPillar => {
      // The middle of the bounding box becomes the position: an outline from (0, 0) to (400, 600)
      // gives (200, 300), even where that point lies outside the shape.
      const { minX, minY, maxX, maxY } = entity.bbox()
      const curves = simpleCurves(entity.toGeo?.() as GeoCurve)
      return {
        ...defaultPillar,
        ...{ material, height, hatchVisible, rotate: 0 },
        position: { x: (minX + maxX) / 2, y: (minY + maxY) / 2 },
        type: SPECIAL,
        pathGraphics: JSON.stringify([curves.map(edgeRecord)]),
      }
    })
    return { pillars, deleteItems }
  }
  override cleanup(): void {
    // Only the selection of outlines fills the select set, so in the other way it is left alone.
    if (this.isSpecial) this.drawing.selectSet.reset()
    super.cleanup()
  }
}
