/*
 * Ties a pillar to the walls that meet in it and lists the properties shared by its kinds. The
 * wall ids live in the subclass: this code reads them through `wallIds` and hands back a complete
 * new list through `writeWalls`, while `outline` supplies the shape. Neighbours are redrawn once a
 * pillar is initialized.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Point } from '#geometry/base/types.ts'
import { redrawNeighbours } from '#plugins/shared/lines/beside.ts'
import { axisTest } from '../../shared/axisLayers.ts'
import type { JointPillar } from '../../shared/contacts.ts'
import { MaterialNameEnum } from '../../shared/materials.ts'
import { isCovered } from '../wall/covering.ts'
import { linkedWall } from '../wall/links.ts'
import { outlineOf } from '../wall/pillars.ts'
import { followPillars } from './joining.ts'

/**
 * SOLID is dropped by its key because the filling uses it as a pattern name. The RC entry, say,
 * gets the label id `arch.material.RC`.
 */
export const materialOptions = Object.entries(MaterialNameEnum)
  .filter(([key]) => key !== 'SOLID')
  .map(([key, value]) => ({ value, labelIntlId: `arch.material.${key}` }))

/** Columns and pillars in corners: what ends in them, and how they are filled. */
export abstract class DbBasePillar<P extends object = Record<string, any>>
  extends DbCustomBlockEntity<P>
  implements JointPillar
{
  override onInitialized(): void {
    this._drawing.followers.add(followPillars, 'hosted')
    redrawNeighbours(this)
  }

  /** Beams end at its faces. */
  get isNeighbour(): true {
    return true
  }

  endingHere(): DbEntity[] {
    // Ids for which no wall is found are skipped, so the result can be shorter than `wallIds`.
    return this.wallIds.flatMap((id) => linkedWall(this, id) ?? [])
  }

  /** Where axes cross, a column is meant. */
  comesBefore(other: DbEntity, point: Point): boolean {
    return axisTest(this._drawing)(other) && isCovered(outlineOf(this), point)
  }

  abstract outline(): DbEntity[]
  abstract get wallIds(): readonly string[]
  protected abstract writeWalls(wallIds: string[]): void

  addWall(wallId: string): void {
    if (!this.wallIds.includes(wallId)) this.writeWalls([...this.wallIds, wallId])
  }
  replaceWall(wallId: string, byId?: string): void {
    if (!this.wallIds.includes(wallId)) return
    // The new id takes the old one's place, and without `byId` the old one just goes. The Set
    // matters when `byId` is already listed: replacing a by b in [a, b, c] gives [b, b, c], then
    // [b, c].
    this.writeWalls([...new Set(this.wallIds.flatMap((id) => (id === wallId ? (byId ?? []) : id)))])
  }

  /** What a class adds to the palette stands before the filling. */
  protected ownProperties(): PropertyGroup[] {
    return []
  }
  override getProperty(): PropertyGroup[] {
    const hatchLayer = { name: 'hatchLayerId', intlId: 'noun.property.hatchLayer', kind: 'layer' as const }
    const material = {
      name: 'material',
      intlId: 'word.material',
      kind: 'select' as const,
      options: materialOptions,
    }
    return [
      ...super.getProperty({ withShapes: false }),
      ...this.ownProperties(),
      { groupIntlId: 'noun.property.stairInnerLayer', items: [hatchLayer] },
      { groupIntlId: 'noun.property.other', items: [material] },
    ]
  }
}
