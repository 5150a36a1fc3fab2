/*
 * Collects the options of a new block and checks them before the dialog may close. Fields write
 * into one options object through change, which also clears the last error. On confirm, check
 * validates the options, asks before an existing block is redefined, and fills answer, the object
 * the dialog hands over. Cancel skips the check. Base point and objects can be left to be picked
 * in the drawing afterwards, which the two flags in the options record.
 */
import { Checkbox, Input, Radio } from 'antd'
import { useRef, useState } from 'react'
import { UnitsEnum } from '#common/numbers/linearUnits.ts'
import { ask } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { OptionsField } from '../fields/FieldSelect.tsx'
import { LengthField } from '../fields/NumberFields.tsx'
import { useEditor, useText } from '../kit/context.ts'
import { DialogFrame, pressMain } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import './blocks.css'
import { type CreateBlockOptions, getChangedData, verifyOptions } from './newBlock.ts'

/**
 * Object.values of a numeric enum yields the member names as well as the numbers, so the names are
 * filtered out.
 */
const units = Object.values(UnitsEnum).filter((unit): unit is UnitsEnum => typeof unit === 'number')
/**
 * Serves both as the button's message id and as the reply that check compares with.
 */
const REDEFINE = 'cmd.createBlock.redefine'

/** Name, base point and objects of a new block, and what becomes of them. */
export default function CreateBlockDialog({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  const coordinate = useEditor()?.drawingView.coordinate
  const [options, setOptions] = useState<CreateBlockOptions>(() => {
    // Counted once when the dialog opens. With 3 objects selected, picking in the drawing starts
    // switched off; with 0 it starts switched on.
    const entityCount = drawing.selectSet.getSelectNum()
    return {
      blockName: '',
      basePoint: { x: 0, y: 0 },
      setBasePositionOnJig: true,
      setSelectionOnJig: !entityCount,
      entityCount,
      actionAfterCreation: 'convert',
      units: drawing.systemVariable.insertUnits ?? UnitsEnum.Millimeters,
    }
  })
  const [wrong, setWrong] = useState<string>()
  /** Handed over when the dialog closes. */
  const answer = useRef<Record<string, unknown>>({}).current
  const change = (changes: Partial<CreateBlockOptions>) => {
    setOptions({ ...options, ...changes })
    setWrong(undefined)
  }

  // Resolves to true only when answer has been filled. An invalid option or a declined question
  // gives false, so confirming does not go through.
  const check = async (): Promise<boolean> => {
    // A string is the message id of an error, a number belongs to an existing block of that name,
    // and undefined means that the name is new.
    const found = verifyOptions(options, drawing)
    if (typeof found === 'string') {
      setWrong(found)
      return false
    }
    // Compared with undefined and not by truth: a found value of 0 still means a known block and
    // still brings up the question.
    const isKnown = found !== undefined
    if (isKnown) {
      const values = { name: options.blockName.trim(), count: found }
      // Only the redefine button goes on; any other reply returns to the dialog with the options
      // untouched.
      if ((await ask('tips.block.redefine', [REDEFINE, 'cmd.createBlock.leave'], values)) !== REDEFINE) return false
    }
    // Typed as everywhere else: along the user's own axes.
    const base = coordinate?.getWCSPoint(options.basePoint) ?? options.basePoint
    // Fills the existing object instead of making a new one, because the dialog frame already
    // holds this reference as its value. The converted base point must come after the spread to
    // override the typed one. Without a coordinate system at hand, the typed point is used as it
    // is.
    Object.assign(answer, getChangedData({ ...options, basePoint: base, replaceSameNameBlock: isKnown }))
    return true
  }

  const { blockName, basePoint, setBasePositionOnJig, setSelectionOnJig, entityCount, actionAfterCreation } = options
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.createBlock' }}
      footer={['cancel', 'confirm']}
      width={360}
      value={answer}
      clickEvent={(mode) => mode !== 'confirm' || check()}
    >
      <div className="param-fields block-fields">
        <div>
          <label htmlFor="block-name">{text('word.name')}</label>
          <Input
            id="block-name"
            data-focus
            value={blockName}
            status={wrong ? 'error' : undefined}
            onChange={(event) => change({ blockName: event.target.value })}
            onPressEnter={pressMain}
          />
        </div>
        <div>
          <span>{text('noun.point.insertBase')}</span>
          <Checkbox
            checked={setBasePositionOnJig}
            onChange={({ target }) => change({ setBasePositionOnJig: target.checked })}
          >
            {text('createBlock.pickPoint')}
          </Checkbox>
        </div>
        {!setBasePositionOnJig &&
          (['x', 'y'] as const).map((axis) => (
            <div key={axis}>
              <label htmlFor={`block-${axis}`}>{axis.toUpperCase()}</label>
              <LengthField
                id={`block-${axis}`}
                value={basePoint[axis]}
                onChange={(value) => change({ basePoint: { ...basePoint, [axis]: value } })}
              />
            </div>
          ))}
        <div>
          <span>{text('createBlock.objects')}</span>
          <Checkbox
            checked={setSelectionOnJig}
            onChange={({ target }) => change({ setSelectionOnJig: target.checked })}
          >
            {text(entityCount ? 'createBlock.pickOthers' : 'createBlock.pickObjects', { count: entityCount })}
          </Checkbox>
        </div>
        <div>
          <span>{text('createBlock.after')}</span>
          <Radio.Group
            value={actionAfterCreation}
            options={[
              { value: 'convert', label: text('createBlock.convert') },
              { value: 'add', label: text('createBlock.keep') },
            ]}
            onChange={({ target }) => change({ actionAfterCreation: target.value })}
          />
        </div>
        <div>
          <label htmlFor="block-units">{text('units.insertUnits')}</label>
          <OptionsField
            id="block-units"
            value={options.units}
            options={units.map((value) => ({ value, label: text(`units.unit.${value}`) }))}
            onChange={(next) => change({ units: next })}
          />
        </div>
      </div>
      {wrong && (
        <div className="name-wrong" role="alert">
          {text(wrong)}
        </div>
      )}
    </DialogFrame>
  )
}
