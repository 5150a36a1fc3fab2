/*
 * Shows a block and its nested blocks as a tree with a preview, and asks which one to edit and
 * whether wholly or in part. The chosen node is kept as the tree node itself, so its id, name and
 * preview come from one object. Selecting a node emits 'apply' with its id at once, while the name
 * and the mode are handed over only as the dialog's value.
 */
import { Radio, Tree } from 'antd'
import { useState } from 'react'
import type { ExtractTree } from '#commands/block/editing/refEditJig.ts'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { Picture } from '../libraries/Picture.tsx'
import './blocks.css'

interface Inputs {
  extractTree: ExtractTree
  /** The one that lies under the click. */
  blockRefId?: string
}

interface Item {
  key: string
  title: string
  children: Item[]
}

const itemOf = ({ blockId, blockName, children }: ExtractTree): Item => ({
  key: blockId,
  title: blockName,
  children: children.map(itemOf),
})
/**
 * Searches depth first, a node before its children, and returns the first match or undefined.
 */
const find = (node: ExtractTree, id?: string): ExtractTree | undefined =>
  node.blockId === id ? node : node.children.map((child) => find(child, id)).find(Boolean)

/** Which block is edited in place: the picked one or one inside it, as a whole or only some of its objects. */
export default function ChooseBlockDialog({ dialog, extractTree, blockRefId }: DialogContentProps<Inputs>) {
  const text = useText()
  // Starts at the root when no id was given or the tree does not contain it.
  const [chosen, setChosen] = useState(() => find(extractTree, blockRefId) ?? extractTree)
  const [mode, setMode] = useState<'ALL' | 'SELECT'>('ALL')
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.editBlockInPlace' }}
      footer={['cancel', 'confirm']}
      width={400}
      value={{ blockId: chosen.blockId, extractName: chosen.blockName, mode }}
    >
      <div className="choose-block">
        <Tree
          treeData={[itemOf(extractTree)]}
          defaultExpandAll
          blockNode
          height={200}
          selectedKeys={[chosen.blockId]}
          onSelect={(_keys, { node }) => {
            // Goes by the clicked node and not by the selected keys, which are empty when the
            // selected node is clicked again. So one block always stays chosen.
            const next = find(extractTree, node.key)
            if (!next) return
            setChosen(next)
            dialog.emit('apply', { blockId: next.blockId })
          }}
        />
        <Picture key={chosen.blockId} draw={() => chosen.preview} label={chosen.blockName} />
      </div>
      <Radio.Group
        value={mode}
        options={[
          { value: 'ALL', label: text('chooseBlock.all') },
          { value: 'SELECT', label: text('chooseBlock.some') },
        ]}
        onChange={({ target }) => setMode(target.value)}
      />
    </DialogFrame>
  )
}
