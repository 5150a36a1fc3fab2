/*
 * Shows the structure as a tree with tick boxes and sends the choice of rows, the kind of table
 * and the cancel and export commands to the STRUCTUREBOM jig. Ticks go out together with their
 * half-ticked parents and come back as ticked, from which only the leaves are handed to the tree
 * again.
 */
import { Button, Segmented, Tree } from 'antd'
import type { BasicDataNode } from 'antd/es/tree'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { TableType } from '#viewer3d/tools/structure/bomRows.ts'
import type { BomMessage } from '#viewer3d/tools/structure/structureBomJig.ts'
import { leavesOf } from '#viewer3d/tools/structure/treeNodes.ts'
import type { TreeNode } from '#viewer3d/viewer/structureStore.ts'
import { useJigAttr } from '../context.ts'
import './structure.css'

interface BomAttr {
  tableType?: TableType
  structureTreeData?: TreeNode[]
  /**
   * Undefined means that no choice is known yet and every leaf shows as ticked; an empty array
   * means none.
   */
  ticked?: string[]
}

/** What the tree may be told of a row besides. */
type TreeRow = TreeNode & BasicDataNode

/** Pixels. */
const HEIGHT = 320

export default function StructureBomPanel() {
  const text = useText()
  const [attr, update] = useJigAttr<BomAttr>(JIGID.STRUCTUREBOM)
  const { tableType = 'Level', structureTreeData = [], ticked } = attr
  const send = (message: Partial<BomMessage>) => update(message)
  // The tree works out the ticks of parents from their children, so it gets leaves only. For A
  // holding B and C, ticked ['B', 'A'] gives ['B'] and A half-ticked; passing 'A' as well would
  // tick C too.
  const leaves = structureTreeData.flatMap(leavesOf)
  const known = new Set(ticked)
  return (
    <div className="structure-list">
      <Segmented<TableType>
        block
        value={tableType}
        options={(['Level', 'Summary'] as const).map((value) => ({ value, label: text(`viewer3d.bom.${value}`) }))}
        onChange={(value) => send({ tableType: value })}
      />
      <Tree<TreeRow>
        className="structure-tree"
        checkable
        selectable={false}
        defaultExpandAll
        height={HEIGHT}
        treeData={structureTreeData as TreeRow[]}
        fieldNames={{ key: 'occId', title: 'name', children: 'subShapes' }}
        checkedKeys={ticked ? leaves.filter((id) => known.has(id)) : leaves}
        // An assembly is in the list while something of it is.
        onCheck={(keys, { halfCheckedKeys = [] }) =>
          send({ ticked: [...(keys as string[]), ...(halfCheckedKeys as string[])] })
        }
      />
      <footer>
        <Button onClick={() => send({ operationType: 'cancel' })}>{text('viewer3d.bom.cancel')}</Button>
        <Button type="primary" onClick={() => send({ operationType: 'export' })}>
          {text('viewer3d.bom.export')}
        </Button>
      </footer>
    </div>
  )
}
