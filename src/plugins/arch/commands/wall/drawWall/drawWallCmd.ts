/*
 * Runs the drawing of walls: the jig collects points and hands over finished wall parameters, and
 * onEnd stores them as entities in one transaction. Undo asks the jig first, since a point of the
 * wall under way can be dropped without touching the drawing.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { findLayerIdByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { GeoWall } from '../../../objects/wall/geoWall.ts'
import type { WallParams } from '../../../objects/wall/wallProps.ts'
import { WallJig } from './wallJig.ts'
import { isThereAlready } from './wallShapes.ts'

const { WALL_LINE, WALL_HATCH, CURTWALL } = LayerTranslateKeyEnum

/** Every wall is a step of its own, with all that it changes in those that it meets. */
export default class DrawWallCmd extends BaseCmd<WallParams[]> {
  declare jig?: WallJig

  override initJig(attrs: this['attrs']) {
    return new WallJig(attrs)
  }

  override onEnd(records?: WallParams[]): Promise<unknown> | undefined {
    const { drawing, editor, view, attrs } = this
    // If every wall lies on an existing one, nothing is committed at all.
    const walls = records?.filter((wall) => !isThereAlready(drawing, wall))
    if (!walls?.length) return undefined
    const committed = commitChanges(this, 'DrawWallCmd', [], (transaction) => {
      const layerOf = (key: string, major?: string) => findLayerIdByFunction(key, drawing, transaction, major)
      const hatchLayerId = layerOf(WALL_HATCH, attrs.subType)
      const look = { hatchLayerId, hatchAngle: view.coordinate.currentRotate }
      for (const wall of walls)
        transaction.newEntity(ArchObjectNameEnum.Wall, {
          ...newEntityAttrs(drawing),
          layerId: GeoWall.isGrassCurtainWall(wall) ? layerOf(CURTWALL) : layerOf(WALL_LINE, attrs.subType),
          position: { x: 0, y: 0 },
          customedProps: { ...wall, ...look, drawingRatio: editor.systemSetting.globalScale },
        })
    })
    view.snapUtil.clearViewBbox?.()
    return committed
  }

  override undo(): void {
    // False means that the jig has only dropped a point, so the drawing stays as it is. True means
    // that the last stored wall must go too. Undefined means that the jig has nothing to take
    // back, so the command ends and the undo is passed on to the editor.
    const isStored = this.jig?.stepBack()
    if (isStored === undefined) this.cancel()
    if (isStored !== false) void this.editor.undo(true)
  }
}
