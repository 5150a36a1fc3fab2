/*
 * Stores what the area table panel hands over, in one transaction: changed area lines or formulas,
 * a placed table, or both. An existing group is updated, or destroyed when its last line goes;
 * without a group, the first lines create one. The jig and this command share the `edited` object,
 * through which a group created here reaches the jig for its next request.
 */
import type { Placed } from '../../shared/archCmd.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import type { AreaLineProps, DbArchAreaLineGroup } from '../../../objects/spaces/areaLine/areaLineGroup.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchAreaTableJig } from './archAreaTableJig.ts'

/** The group that is being worked on. A new one is there once it has its first line. */
export interface Edited {
  group?: DbArchAreaLineGroup
}
/**
 * Fields absent from `changes` stay as they are. An empty `areaLines` is different from a missing
 * one: it removes the group.
 */
export interface AreaTableResult {
  edited: Edited
  changes: Partial<AreaLineProps>
  table?: Placed
}

/** Area lines with their formulas, and tables that show them. */
export default class ArchAreaTableCmd extends ArchCmd<AreaTableResult> {
  protected readonly label = 'ArchAreaTableCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.ARCH_AREA_TABLE

  override initJig(attrs: this['attrs']) {
    return new ArchAreaTableJig(attrs)
  }

  override onEnd(result?: AreaTableResult): Promise<unknown> | undefined {
    if (!result) return undefined
    const { edited, changes, table } = result
    // A destroyed group counts as none, so lines added afterwards make a new one.
    const group = edited.group?.isDestroyed() ? undefined : edited.group
    return this.commit(
      (transaction, layerOf) => {
        const own = { parent_id: this.drawing.id, layerId: layerOf() }
        // The table's own fields are spread last and win over the parent and layer given here.
        const placed = table && transaction.newEntity(table.typeName, { ...own, ...table })
        // A new table is added to those the group already has: [a] and b become [a, b]. The list
        // goes into `next` only when a table was placed.
        const tableIds = [...(group?.customedProps.tableIds ?? []), ...(placed ? [placed.selId] : [])]
        const next = { ...changes, ...(placed && { tableIds }) }
        if (group) {
          group.replaceAttrs({ ...group.attrs, customedProps: { ...group.customedProps, ...next } })
          if (next.areaLines && !next.areaLines.length) transaction.destroyEntity(group)
          else transaction.updateEntity(group)
        } else if (next.areaLines?.length) {
          const drawingRatio = this.editor.systemSetting.globalScale
          const customedProps = { showName: true, customFormulas: [], drawingRatio, ...next }
          // Written into the shared object, so the jig's next commit updates this group instead of
          // creating a second one.
          edited.group = transaction.newEntity(ArchObjectNameEnum.AreaLine, {
            ...own,
            position: { x: 0, y: 0 },
            customedProps,
          }) as DbArchAreaLineGroup
        }
      },
      group ? [group] : [],
    )
  }
}
