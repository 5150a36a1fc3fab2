/*
 * Shows the model's structure as a tree whose tick boxes stand for visibility, and sends row
 * actions to the STRUCTURETREE jig. Ticks, selection and the clicked node come from the jig's
 * attributes; only the expanded rows are local state. A click in the model arrives as
 * emitClickCanvas and opens and scrolls to its row, while a click on a row emits emitClickTreeNode
 * and then tells the jig. The context menu and the button in each row offer the same commands.
 */
import { MoreOutlined } from '@ant-design/icons'
import { Dropdown, Tree } from 'antd'
import type { BasicDataNode } from 'antd/es/tree'
import { type ComponentRef, useEffect, useMemo, useRef, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { TreeMessage } from '#viewer3d/tools/structure/structureTreeJig.ts'
import { leavesOf } from '#viewer3d/tools/structure/treeNodes.ts'
import type { TreeNode } from '#viewer3d/viewer/structureStore.ts'
import { useJigAttr, useViewer } from '../context.ts'
import './structure.css'

interface TreeAttr {
  structureTreeData?: TreeNode[]
  hiddenSolid?: readonly string[]
  selected?: string[]
  clickNode?: TreeNode
}

/** What the tree may be told of a row besides. */
type TreeRow = TreeNode & BasicDataNode

/** Pixels. */
const HEIGHT = 420

const commands = [
  'enlarge_part',
  'change_opacity',
  'hidden',
  'hide_other_instances',
  'show_all_instances',
  'hide_all_instances',
  'restore',
  'new_window_open',
] as const

export default function StructureTreePanel() {
  const text = useText()
  const { events, structureStore } = useViewer()
  const [attr, update] = useJigAttr<TreeAttr>(JIGID.STRUCTURETREE, 'noticeUpdateStructureTreeDlg', 'emitClickCanvas')
  const { structureTreeData = [], hiddenSolid = [], selected = [], clickNode } = attr
  // Only the top rows start open. The initial value is taken once, so rows of later data stay
  // closed until they are opened.
  const [expanded, setExpanded] = useState(() => structureTreeData.map(({ occId }) => occId))
  const tree = useRef<ComponentRef<typeof Tree<TreeRow>>>(null)
  const send = (message: TreeMessage) => update(message)

  // Leaves that aren't hidden are ticked, and the tree derives the state of their parents. The set
  // drops an id that occurs twice.
  const checked = useMemo(() => {
    const hidden = new Set(hiddenSolid)
    return [...new Set(structureTreeData.flatMap(leavesOf))].filter((id) => !hidden.has(id))
  }, [structureTreeData, hiddenSolid])

  // What was clicked in the model is brought into sight.
  useEffect(
    () =>
      events.on('emitClickCanvas', (node) => {
        if (!node) return
        // A top row or an unknown one gives an empty path and opens nothing. The updater form
        // reads the newest keys, so the listener needn't be registered again when rows open.
        setExpanded((keys) => [...new Set([...keys, ...pathTo(structureStore.getStructureTreeData, node.occId)])])
        // The row can be scrolled to only after the newly opened parents are rendered, hence the
        // wait for a frame.
        requestAnimationFrame(() => tree.current?.scrollTo({ key: node.occId }))
      }),
    [events, structureStore],
  )

  const click = (node: TreeNode) => {
    events.emit('emitClickTreeNode', node)
    // A second click on the node that is already the clicked one takes its highlight away.
    if (clickNode?.occId === node.occId) send({ operationType: 'cancelNodeHighLight' })
    else send({ operationType: 'handleNdoeClick', node })
  }

  // Hiding all sends one message per top row, each with selected false; showing all needs no node.
  const run = (command: string, node: TreeNode) => {
    if (command === 'enlarge_part') send({ operationType: 'enlargePart', node })
    else if (command === 'change_opacity') send({ operationType: 'changeNodeOpacity', node })
    else if (command === 'hidden') send({ operationType: 'handleChangeVisible', node, selected: false })
    else if (command === 'hide_other_instances') send({ operationType: 'isolate', node })
    else if (command === 'show_all_instances') send({ operationType: 'showAll' })
    else if (command === 'hide_all_instances')
      for (const root of structureTreeData) send({ operationType: 'handleChangeVisible', node: root, selected: false })
    else if (command === 'restore') send({ operationType: 'restore', node })
    else if (command === 'new_window_open') send({ operationType: 'newWindowOpen', node })
  }

  const menuOf = (node: TreeNode) => ({
    items: commands.map((key) => ({ key, label: text(`viewer3d.tree.${key}`) })),
    onClick: ({ key, domEvent }: { key: string; domEvent: { stopPropagation(): void } }) => {
      // The menu is drawn elsewhere in the page, but React passes its clicks up through the
      // component tree. Without this the click would also reach the row and count as a click on
      // it.
      domEvent.stopPropagation()
      run(key, node)
    },
  })

  return (
    <Tree<TreeRow>
      ref={tree}
      className="structure-tree"
      checkable
      multiple
      blockNode
      height={HEIGHT}
      treeData={structureTreeData as TreeRow[]}
      fieldNames={{ key: 'occId', title: 'name', children: 'subShapes' }}
      expandedKeys={expanded}
      onExpand={(keys) => setExpanded(keys as string[])}
      checkedKeys={checked}
      onCheck={(_, { node, checked }) => send({ operationType: 'handleChangeVisible', node, selected: checked })}
      selectedKeys={selected}
      onSelect={(_, { node }) => click(node)}
      onMouseEnter={({ node }) => send({ operationType: 'nodeMouseenter', node })}
      onMouseLeave={({ node }) => send({ operationType: 'nodeMouseleave', node })}
      titleRender={(node) => (
        <Dropdown trigger={['contextMenu']} menu={menuOf(node)}>
          <span className="structure-node">
            <span title={node.name}>{node.name}</span>
            <Dropdown trigger={['click']} menu={menuOf(node)}>
              <button
                type="button"
                aria-label={text('viewer3d.tree.more')}
                onClick={(event) => event.stopPropagation()}
              >
                <MoreOutlined aria-hidden />
              </button>
            </Dropdown>
          </span>
        </Dropdown>
      )}
    />
  )
}

/** The keys of the assemblies that hold a node. */
function pathTo(nodes: readonly TreeNode[], occId: string): string[] {
  // Depth first, outermost key first, without the node itself. With A holding B and B holding c, A
  // has no direct child c, the search among A's children gives ['B'], and the result is ['A',
  // 'B'].
  for (const node of nodes) {
    if (node.subShapes.some((sub) => sub.occId === occId)) return [node.occId]
    const path = pathTo(node.subShapes, occId)
    if (path.length) return [node.occId, ...path]
  }
  return []
}
