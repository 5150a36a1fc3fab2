/*
 * Writes the corner found by the jig to the drawing: both walls changed, a bridge added and an old
 * one removed, all in one commit.
 */
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { WallChamferJig } from './wallChamferJig.ts'
import type { WallCorner } from './wallCorner.ts'

export default class WallChamferCmd extends ArchCmd<WallCorner> {
  protected readonly label = 'WallChamferCmd'

  override initJig(attrs: this['attrs']) {
    return new WallChamferJig(attrs)
  }
  override onEnd(corner?: WallCorner): Promise<unknown> | undefined {
    // Without a corner, as after a cancel, nothing is committed.
    if (!corner) return undefined
    const { walls, createWall, destroyWall } = corner
    const [{ wall: first }] = walls
    const changed = [...walls.map(({ wall }) => wall), ...(destroyWall ? [destroyWall] : [])]
    return this.commit((transaction) => {
      for (const { wall, props } of walls) {
        wall.write(props)
        transaction.updateEntity(wall)
      }
      // The bridge takes its style and parent from the wall picked first, so the order of picking
      // matters.
      if (createWall)
        transaction.newEntity(ArchObjectNameEnum.Wall, {
          ...first.cloneStyleAttrs(),
          parent_id: first.attrs.parent_id,
          position: { x: 0, y: 0 },
          customedProps: createWall,
        })
      if (destroyWall) transaction.destroyEntity(destroyWall)
    }, changed)
  }
}
