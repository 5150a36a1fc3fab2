/*
 * Places structural pillars in walls, one for each run of the command. While the pointer moves,
 * the jig looks for a wall near it, has `structurePillar` work out place, turn and size, and keeps
 * the result both for the preview and for the click. A click is accepted only when there is such a
 * pillar and no other stands in its place. The command then stores it on the pillar layer and
 * starts again.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance } from '#geometry/base/vec.ts'
import { directionOf, endPoint, leaving, travelAt } from '#plugins/shared/joints/axis.ts'
import { defaultPillar, roundDegrees } from '../../../objects/pillar/geoPillar.ts'
import { realMidLine } from '../../../objects/wall/midLines.ts'
import type { Wall } from '../../../objects/wall/wallProps.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { MaterialNameEnum } from '../../../shared/materials.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { wallNear, whyNoWall } from '../../openings/hostWalls.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { armsNear, middleOf } from '../corner/cornerLegs.ts'
import { isTaken } from '../takenPlaces.ts'

interface StructureSettings {
  /** As thick as the walls in which it stands. */
  isByWall: boolean
  horizontalSpace: number
  verticalSpace: number
}

/**
 * Asked for only while the thickness of the walls isn't used, so neither size shows at first.
 */
const size = { kind: 'linear-unit', min: 1, default: 240, when: (p: StructureSettings) => !p.isByWall } as const

export const structureFields: readonly ParamField<StructureSettings>[] = [
  { field: 'isByWall', message: 'arch.structurePillar.byWall', kind: 'switch', default: true },
  { ...size, field: 'horizontalSpace', message: 'arch.structurePillar.along' },
  { ...size, field: 'verticalSpace', message: 'arch.structurePillar.across' },
]

const thickness = ({ leftWidth, rightWidth }: Wall): number => leftWidth + rightWidth

/** In a wall, or where walls meet when the point is near that. */
export function structurePillar(wall: Wall, point: Point, settings: StructureSettings) {
  const arms = armsNear(wall, point)
  // The first arm has to be that of `wall` itself, because its end is looked up on the axis of
  // `wall`.
  const [{ end }] = arms
  const joint = endPoint(wall.axis, end)
  const way = leaving(wall.axis, end)
  // Walls that go on nearly straight have a cross product close to 0 and don't count; only one
  // that turns off gives the pillar its other thickness.
  const across = arms.find((arm) => Math.abs(cross(way, leaving(arm.wall.axis, arm.end))) > 0.1)?.wall
  // The reach is the thickness of the crossing wall, or of this one at a free end. With a crossing
  // wall of 20, a point 11 from the joint still belongs to it.
  const isAtJoint = distance(joint, point) <= thickness(across ?? wall)
  const position = isAtJoint ? middleOf(arms) : realMidLine(wall).getNearest(point).snapPos
  const { isByWall, horizontalSpace, verticalSpace } = settings
  // The horizontal size runs along the wall, as the pillar is turned with the axis. At a joint it
  // is the thickness of the crossing wall: 20 by 40 where a wall of 40 meets one of 20. Elsewhere
  // the pillar is square, 40 by 40 in the same wall.
  return {
    ...defaultPillar,
    radius: 300,
    material: MaterialNameEnum.RC as string,
    usage: 'STRUCTURE_PILLAR',
    wallIds: [],
    position,
    rotate: roundDegrees(toDegree(directionOf(travelAt(wall.axis, position)))),
    horizontalSpace: isByWall ? thickness((isAtJoint && across) || wall) : horizontalSpace,
    verticalSpace: isByWall ? thickness(wall) : verticalSpace,
  }
}
type StructurePillar = ReturnType<typeof structurePillar>

/** Stands in the wall under the pointer, turned with it. */
class StructurePillarJig extends ParamsJig<StructureSettings, StructurePillar> {
  readonly fields = structureFields
  /**
   * From the last update, and undefined while no wall is near. The check and the end both read it,
   * so what is stored is what was checked.
   */
  private pillar?: StructurePillar

  override onStartStage(): void {
    this.setIsUseSnapControls(false)
    this.setCursor('rectCross0')
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      HideDynamicInputInfo: true,
      PressEnterToCancelJig: true,
    })
    this.setMessage(this.text('arch.structurePillar.place'))
  }
  override onUpdate(): void {
    const { drawing, view, params } = this
    const point = this.acquirePoint()?.point
    // Half the width of the selection box around the point is how far off a wall may be.
    const wall = point && wallNear(drawing, point, view.getSelectRect(point).width / 2)
    this.pillar = wall && structurePillar(wall, point, params)
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.PILLAR, drawing)
    // For the preview alone. It is kept out of `this.pillar`, whose layers are set when it is
    // stored.
    const look = { layerId, hatchLayerId: layerId, color: 'ByLayer', parent_id: drawing.id, hatchVisible: true }
    this.setPreviewEntity('pillar', this.pillar && { typeName: ArchObjectNameEnum.Pillar, ...this.pillar, ...look })
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Other sources than a click pass only with typed values.
    if (source !== 'click' && !this.values.typed) return false
    const { pillar } = this
    // The missing wall comes first, since `isTaken` needs a pillar to compare.
    if (!pillar) this.setHint(this.text(whyNoWall(this, this.acquirePoint()?.point, 'arch.opening.noWall')))
    else if (isTaken(this.drawing, pillar)) this.setHint(this.text('arch.pillar.errorTips'))
    else return true
    return false
  }
  override onStopStage(): void {
    this.end(this.pillar)
  }
}

export default class DrawStructurePillarCmd extends ArchCmd<StructurePillar> {
  protected readonly label = 'DrawStructurePillarCmd'
  /**
   * What `layerOf()` falls back to when called without a purpose, so body and hatch share one
   * layer.
   */
  protected override readonly layerFunction = LayerTranslateKeyEnum.PILLAR

  override initJig(attrs: this['attrs']) {
    return new StructurePillarJig(attrs)
  }
  override onEnd(pillar?: StructurePillar): void {
    // Ending without a pillar stores nothing and doesn't start the command again.
    if (!pillar) return
    const { drawing, editor } = this
    const committed = this.commit((transaction, layerOf) => {
      transaction.newEntity(ArchObjectNameEnum.Pillar, {
        ...newEntityAttrs(drawing),
        ...pillar,
        layerId: layerOf(),
        hatchLayerId: layerOf(),
        drawingRatio: editor.systemSetting.globalScale,
      })
    })
    this.again(committed)
  }
}
