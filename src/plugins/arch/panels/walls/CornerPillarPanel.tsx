/*
 * Edits one corner pillar in a side panel: its material, and a length and a width for each leg
 * beside a picture. The panel keeps its own copy of the record, and an edit both replaces that
 * copy and sends material and dataArray out as a 'change' event. Picture and extraDis come from
 * outside, first through params and later through handle.update. The confirm button emits the same
 * event with the string 'end' instead of a record, so a listener has to tell the two apart.
 */
import { useEffect, useRef, useState } from 'react'
import { LengthField } from '#ui/fields/NumberFields.tsx'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { Button } from 'antd'
import { handleLengthChange, legName, pillarLengthList } from '../../commands/pillar/corner/cornerLegs.ts'
import { materialField } from '../../commands/pillar/pillarParams.ts'
import type { CornerPillarProps } from '../../objects/pillar/geoCornerPillar.ts'
import './cornerPillar.css'

interface Shown {
  imgSrc: string
  extraDis: readonly number[]
}
type Inputs = DialogContentProps<{
  params: Shown & { cornerPillarCustomProps: CornerPillarProps }
  handle?: { update?(shown: Shown): void }
}>

const SIZE = 190

/** Length and width of each leg, which the picture names by letters. */
export default function CornerPillarPanel({ dialog, params, handle }: Inputs) {
  const text = useText()
  const { dialogs } = useKit()
  const { dataArray: opening } = params.cornerPillarCustomProps
  const [pillar, setPillar] = useState(params.cornerPillarCustomProps)
  const [{ imgSrc, extraDis }, setShown] = useState<Shown>(params)
  // Keeps the dataArray of the first render; changeLength passes it on as opening, however often
  // the legs have changed since.
  const first = useRef(opening)
  useEffect(() => {
    // The holder of the handle gets the state setter itself. It replaces the whole state, so
    // picture and extraDis must be given together.
    if (handle) handle.update = setShown
  }, [handle])

  const change = (changes: Partial<CornerPillarProps>) => {
    const next = { ...pillar, ...changes }
    setPillar(next)
    dialog.emit('change', { material: next.material, dataArray: next.dataArray })
  }
  const changeLength = (index: number, length: number) => {
    // A fresh object for each call, because its dataArray is read again afterwards: a list that
    // handleLengthChange puts there becomes the new record. After a refusal the message appears
    // and that same field is still emitted.
    const state = { dataArray: pillar.dataArray, extraDis, opening: first.current }
    if (!handleLengthChange(index, length, state))
      dialogs.showDialog('alert-dialog', {
        title: text('noun.dialog.tips'),
        message: text('arch.cornerPillar.lengthError'),
        timeout: -1,
      })
    change({ dataArray: state.dataArray })
  }
  const changeWidth = (index: number, width: number) =>
    change({ dataArray: pillar.dataArray.with(index, { ...pillar.dataArray[index], width }) })

  // Lengths are worked out from dataArray and extraDis at each render, while widths are read
  // straight from dataArray. Index i must mean the same leg in both.
  const lengths = pillarLengthList({ dataArray: pillar.dataArray, extraDis })
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('cmd.drawCornerPillar')}
      left={48}
      top={100}
      width={264}
      saveOptions="commandPanel"
    >
      <img className="corner-pillar-picture" src={imgSrc} alt="" width={SIZE} height={SIZE} draggable={false} />
      <ParamFields fields={[materialField]} values={pillar} onChange={change} />
      <div className="corner-pillar-legs">
        <span />
        <span>{text('arch.cornerPillar.length')}</span>
        <span>{text('arch.cornerPillar.width')}</span>
        {lengths.map((length, i) => {
          const name = legName(i)
          return [
            <span key={name}>{name}</span>,
            <LengthField
              key={`${name} length`}
              label={`${name} ${text('arch.cornerPillar.length')}`}
              value={length}
              field={{ min: 0 }}
              onChange={(value) => changeLength(i, value)}
            />,
            <LengthField
              key={`${name} width`}
              label={`${name} ${text('arch.cornerPillar.width')}`}
              value={pillar.dataArray[i].width}
              field={{ min: 1 }}
              onChange={(value) => changeWidth(i, value)}
            />,
          ]
        })}
      </div>
      <Button type="primary" block onClick={() => dialog.emit('change', 'end')}>
        {text('noun.dialog.confirm')}
      </Button>
    </DraggablePanel>
  )
}
