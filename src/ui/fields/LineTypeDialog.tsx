/*
 * Lets the user pick one line type from a searchable list of radio rows, and passes the name on
 * only when the dialog is confirmed. The choice and the search text are local state, while the
 * rows are worked out anew on each render: names are gathered, freed of duplicates, sorted and
 * then filtered.
 */
import { Input } from 'antd'
import { useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { handleFilterData, lineTypeNames, sortLineTypes } from './lineTypes.ts'
import { LineTypeCell } from './LineTypeField.tsx'

export interface LineTypeDialogInputs {
  drawing: DbDrawing
  /** What is offered; without it what the drawing has. */
  lineTypeData?: readonly { attrs: { name: string } }[]
  choosedLineType?: string
  isShowByLayerOrBlock?: boolean
  /** Where the caller keeps pictures. The dialog draws its own. */
  localKey?: string
  onSave(name: string): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'line-type-dialog': LineTypeDialogInputs
  }
}

const followers = [LINE_TYPE.byLayer, LINE_TYPE.byBlock]

/** A stable reference is called once, when the row appears. */
const showFirst = (row: HTMLElement | null) => row?.scrollIntoView({ block: 'center' })

/** Chooses a line type for a row of a table. */
export default function LineTypeDialog(props: DialogContentProps<LineTypeDialogInputs>) {
  // ByLayer and ByBlock are offered unless the caller passes false.
  const { dialog, drawing, lineTypeData, choosedLineType, isShowByLayerOrBlock = true } = props
  const text = useText()
  // The prop only seeds this state. The scroll to the first row goes by the prop, so choosing
  // another row doesn't move the list.
  const [chosen, setChosen] = useState(choosedLineType)
  const [search, setSearch] = useState('')
  // An empty `lineTypeData` still counts as given and offers nothing more; only a missing one
  // falls back to the drawing.
  const offered = lineTypeData?.map(({ attrs }) => attrs.name) ?? lineTypeNames(drawing)
  // The name is the React key of a row, so a follower that also stands in the offered list must
  // appear once.
  const names = new Set<string>([...(isShowByLayerOrBlock ? followers : []), ...offered])
  const found = handleFilterData(sortLineTypes([...names].map((name) => ({ name }))), search)
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'noun.lineType' }}
      footer={['cancel', 'confirm']}
      width={360}
      clickEvent={(mode) => {
        // Confirming with nothing chosen emits nothing. A chosen row that the search has since
        // hidden is still saved.
        if (mode === 'confirm' && chosen !== undefined) dialog.emit('save', chosen)
      }}
    >
      <Input
        size="small"
        allowClear
        aria-label={text('noun.lineTypeSearchPlaceholder')}
        placeholder={text('noun.lineTypeSearchPlaceholder')}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      <div className="line-type-rows" role="radiogroup" aria-label={text('noun.lineType')}>
        {found.map(({ name }) => (
          <label key={name} ref={name === choosedLineType ? showFirst : undefined}>
            <input type="radio" name="lineType" checked={name === chosen} onChange={() => setChosen(name)} />
            <LineTypeCell drawing={drawing} name={name} width={160} />
          </label>
        ))}
      </div>
    </DialogFrame>
  )
}
