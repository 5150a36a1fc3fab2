import { useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import { useEditor, useText } from '../kit/context.ts'
import { FieldSelect } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'
import { handleFilterData, isLineType, lineTypeNames, lineTypeOf, sortLineTypes } from './lineTypes.ts'
import { LineSign } from './LineSign.tsx'

interface Props extends FieldInputs<string> {
  /** False for layers, which have nobody to follow. */
  isShowByLayerOrBlock?: boolean
  /** What "ByLayer" stands for here. */
  displayLineName?: string
}

/** Beside the name in a narrow field, in pixels. */
const SHORT = 24

const followers: readonly string[] = [LINE_TYPE.byLayer, LINE_TYPE.byBlock]

interface CellProps {
  drawing?: DbDrawing
  name: string
  /** The line type that is drawn. */
  shown?: string
  width?: number
}

const messages: Readonly<Record<string, string>> = {
  [LINE_TYPE.byLayer]: 'field.byLayer',
  [LINE_TYPE.byBlock]: 'field.byBlock',
}

/** A line type by its name, with a piece of it. */
export function LineTypeCell({ drawing, name, shown = name, width }: CellProps) {
  const text = useText()
  const called = name in messages ? text(messages[name]) : name
  return (
    <span className="field-row" title={called}>
      {drawing && isLineType(drawing, name) && <LineSign lineType={lineTypeOf(drawing, shown)} width={width} />}
      <span>{called}</span>
    </span>
  )
}

/** The name of a line type. */
export default function LineTypeField(props: Props) {
  const { value, isShowByLayerOrBlock = true, displayLineName, field: _field, ...rest } = props
  const text = useText()
  const drawing = useEditor()?.drawing
  const [isOpen, setIsOpen] = useState(false)
  const [search, setSearch] = useState('')
  const names = drawing && isOpen ? [...(isShowByLayerOrBlock ? followers : []), ...lineTypeNames(drawing)] : []
  const found = handleFilterData(sortLineTypes(names.map((name) => ({ name }))), search)
  const cellOf = (name: string, width?: number) => (
    <LineTypeCell
      drawing={drawing}
      name={name}
      shown={name === LINE_TYPE.byLayer ? displayLineName : name}
      width={width}
    />
  )
  return (
    <FieldSelect<string>
      {...rest}
      open={isOpen}
      onOpenChange={setIsOpen}
      showSearch={{ filterOption: false, searchValue: search, onSearch: setSearch }}
      value={value || undefined}
      // The name is told by its cell.
      title=""
      placeholder={text('noun.lineTypeSearchPlaceholder')}
      options={found.map(({ name }) => ({ value: name, label: cellOf(name) }))}
      labelRender={({ value: name }) => cellOf(String(name), SHORT)}
    />
  )
}
