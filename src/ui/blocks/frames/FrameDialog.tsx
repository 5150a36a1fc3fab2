/*
 * Lets the user choose a title block or a plain rectangle with a scale, and answers with the
 * record that `frameRecord` builds. One options object serves both modes, and the last options of
 * each mode are remembered under a key of their own. `firstOptions` reads them back when the
 * dialog opens and when the mode is switched. `confirm` builds the record first; only if there is
 * one does it remember the choice and fill the answer.
 */
import { Segmented, Select } from 'antd'
import { useRef, useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { NumberInput } from '../../kit/fields/NumberInput.tsx'
import { LocalStorageKeys } from '../../kit/state/storageKeys.ts'
import { SymbolLibraryBrowser } from '../../libraries/SymbolLibraryBrowser.tsx'
import '../blocks.css'
import { type FrameOptions, frameRecord, frameSizes, sidesOf, sizeOfSymbol } from './frames.ts'

/**
 * Suggestions for the scale field only; other numbers can be typed as well.
 */
const ratios = [1, 10, 20, 25, 50, 100, 150, 200, 500, 1000]
/**
 * Indexed by the mode, so a further mode needs an entry here. Separate keys keep the sides of a
 * rectangle from overwriting the symbol chosen in the library.
 */
const keys = {
  library: LocalStorageKeys.insertFrameLibProps,
  rectangle: LocalStorageKeys.insertFrameRectProps,
}

/** What was chosen last in a mode. The scale is that of the drawing. */
function firstOptions(mode: FrameOptions['mode'], drawing: DbDrawing): FrameOptions {
  const paper = 'A3'
  // On a layout the scale begins at 1. Elsewhere the drawing's ratio is used, and a missing, zero
  // or unreadable one becomes 1, because `frameRecord` refuses a scale that is not above zero.
  const ratio = drawing.activeLayout ? 1 : Number(drawing.systemVariable.drawingRatio) || 1
  // A full set of defaults, with sides taken from the same paper, so that stored options may lack
  // fields.
  const first = { mode, paper, ...sidesOf(paper), isLevel: true, ratio }
  // Order matters: stored options cover the defaults, then `mode` and `ratio` are put back on top.
  // A scale of 50 stored earlier does not win in a drawing of 100.
  return { ...first, ...lastUsed.get<Partial<FrameOptions>>(keys[mode], {}), mode, ratio }
}

/** A title block of the library, or a rectangle of the size of a paper, at the scale of the drawing. */
export default function FrameDialog({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  // Two reads: the mode used last, then what was remembered for that mode.
  const [options, setOptions] = useState(() =>
    firstOptions(lastUsed.get<FrameOptions['mode']>(LocalStorageKeys.insertFrameMode, 'library'), drawing),
  )
  const [isMissing, setMissing] = useState(false)
  // Kept as one mutable object, since the frame receives it before there is anything to answer.
  const answer = useRef<Record<string, unknown>>({}).current
  // Any change takes the message away; it returns only if another confirm finds no frame.
  const change = (changes: Partial<FrameOptions>) => {
    setOptions({ ...options, ...changes })
    setMissing(false)
  }
  // Returns false when `frameRecord` gives nothing, for instance in library mode without a known
  // symbol. That exit comes before the writes to `lastUsed`, so a refused choice is not remembered
  // by it.
  const confirm = (): boolean => {
    const frame = frameRecord(options, drawing)
    setMissing(!frame)
    if (!frame) return false
    const { mode } = options
    lastUsed.set(LocalStorageKeys.insertFrameMode, mode)
    lastUsed.set(keys[mode], options)
    answer.frame = frame
    return true
  }

  const { mode, symbolId, paper, length, width, isLevel, ratio } = options
  const symbol = drawing.getSymbol(symbolId)
  // Stays undefined in rectangle mode and while no symbol is found, which leaves the library's
  // size text empty.
  const size = mode === 'library' && symbol ? sizeOfSymbol(symbol.attrs) : undefined
  // Builds the field for one side. An emptied field or a zero is ignored and the last measure
  // stays. Editing a side keeps the paper key, while choosing a paper sets both sides again.
  const side = (key: 'length' | 'width') => (
    <div>
      <label htmlFor={`frame-${key}`}>{text(`insertFrame.${key}`)}</label>
      <NumberInput
        id={`frame-${key}`}
        size="small"
        min={1}
        suffix="mm"
        value={options[key]}
        onChange={(value) => value && change({ [key]: value })}
      />
    </div>
  )
  // In `clickEvent` the name `mode` means the button and hides the mode of the frame. The size
  // shown for a rectangle follows its orientation: a length of 420 and a width of 297 read 420 ×
  // 297 when level and 297 × 420 when upright.
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.insertFrame' }}
      footer={['cancel', 'confirm']}
      width={420}
      value={answer}
      clickEvent={(mode) => mode !== 'confirm' || confirm()}
    >
      <Segmented<FrameOptions['mode']>
        block
        aria-label={text('cmd.insertFrame')}
        value={mode}
        options={[
          { value: 'library', label: text('insertFrame.library') },
          { value: 'rectangle', label: text('insertFrame.rectangle') },
        ]}
        onChange={(next) => {
          // Saves the options of the mode being left, before they are replaced, so that switching
          // back finds them even without a confirm.
          lastUsed.set(keys[mode], options)
          // The scale on screen is carried over the one from `firstOptions`: 50 typed in a drawing
          // of 100 is still 50 after the switch.
          setOptions({ ...firstOptions(next, drawing), ratio })
          setMissing(false)
        }}
      />
      {mode === 'library' && (
        <SymbolLibraryBrowser
          drawing={drawing}
          major="frame"
          picksFirst
          value={symbolId}
          onChange={({ id }) => change({ symbolId: id })}
        />
      )}
      <div className="param-fields block-fields">
        {mode === 'rectangle' && (
          <>
            <div>
              <label htmlFor="frame-paper">{text('insertFrame.paper')}</label>
              <Select<string>
                id="frame-paper"
                size="small"
                showSearch
                value={paper}
                options={frameSizes.map(([key, { size }]) => ({
                  value: key,
                  label: `${key} (${size[1]} × ${size[0]})`,
                }))}
                onChange={(next) => change({ paper: next, ...sidesOf(next) })}
              />
            </div>
            {side('length')}
            {side('width')}
            <div>
              <span>{text('insertFrame.format')}</span>
              <Segmented<boolean>
                size="small"
                aria-label={text('insertFrame.format')}
                value={isLevel}
                options={[
                  { value: true, label: text('insertFrame.level') },
                  { value: false, label: text('insertFrame.upright') },
                ]}
                onChange={(next) => change({ isLevel: next })}
              />
            </div>
          </>
        )}
        <div>
          <label htmlFor="frame-ratio">{text('insertFrame.ratio')}</label>
          <NumberInput
            id="frame-ratio"
            size="small"
            min={0.001}
            prefix="1 :"
            list="frame-ratios"
            value={ratio}
            onChange={(value) => value && change({ ratio: value })}
          />
        </div>
        <datalist id="frame-ratios">
          {ratios.map((value) => (
            <option key={value} value={value} />
          ))}
        </datalist>
        <div>
          <span>{text('insertFrame.size')}</span>
          <output>
            {size ? `${size.width} × ${size.height} ${shownName('mm')}` : ''}
            {mode === 'rectangle' ? `${isLevel ? length : width} × ${isLevel ? width : length} ${shownName('mm')}` : ''}
          </output>
        </div>
      </div>
      {isMissing && (
        <div className="name-wrong" role="alert">
          {text('insertFrame.missing')}
        </div>
      )}
    </DialogFrame>
  )
}
