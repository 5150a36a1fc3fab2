/*
 * Renders the controls for the text being written, and the popover with symbols. It keeps no copy
 * of the formatting: values are read from the session at each render and changes go straight to
 * its methods, so the parent has to render the bar again when the session changes. Its own state
 * is whether the symbols are open. Fractions and the glyph table open as dialogs, and after these,
 * as after a choice of style, font or color, onChosen gives the keyboard back to the text.
 */
import { Popover } from 'antd'
import { type ReactNode, useState } from 'react'
import type { Alignment } from '#database/entities/text/delta.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import ColorField from '../fields/ColorField.tsx'
import { FieldSelect } from '../fields/FieldSelect.tsx'
import FontField from '../fields/FontField.tsx'
import { LengthField, PlainNumberField } from '../fields/NumberFields.tsx'
import { useKit, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import type { Fraction } from './fractions.ts'
import { GlyphPicture } from './GlyphPicture.tsx'
import { TEXT_EDITOR_SYMBOLS } from './symbols.ts'
import type { Switch, TextSession } from './textSession.ts'

/** The keys of the windows that the bar opens. */
export const dialogKeys = { fraction: 'stackTextEditor', glyphs: 'glyphTableTextEditor' } as const

/**
 * The editor looks up its keyboard shortcuts in this list too, so a letter added here works at
 * once as a key and as a hint: 'b' shows as " (Ctrl+B)". An entry without a letter has just its
 * button.
 */
export const switches: readonly { key: Switch; letter?: string }[] = [
  { key: 'bold', letter: 'b' },
  { key: 'italic', letter: 'i' },
  { key: 'underline', letter: 'u' },
  { key: 'overline' },
  { key: 'strike' },
]

const alignments: readonly { value: Alignment; icon: string }[] = [
  { value: 'start', icon: 'alignStart' },
  { value: 'middle', icon: 'alignMiddle' },
  { value: 'end', icon: 'alignEnd' },
  { value: 'distribute', icon: 'alignDistribute' },
]

interface ToolProps {
  /**
   * Names the picture and also the text: 'bold' is looked up as 'textEditor.bold', so a new tool
   * needs both.
   */
  icon: string
  /**
   * Left out for tools that are not switches, which then have no pressed state at all.
   */
  isOn?: boolean
  hint?: string
  /**
   * The symbol tool has none, as the popover around it takes the click.
   */
  onClick?(): void
}

function Tool({ icon, isOn, hint, onClick }: ToolProps) {
  const text = useText()
  const name = text(`textEditor.${icon}`)
  return (
    <button type="button" aria-pressed={isOn} aria-label={name} title={name + (hint ?? '')} onClick={onClick}>
      <Icon name={icon} />
    </button>
  )
}

/** A multiple of what is usual, for the text as a whole. */
function Factor({ icon, ...field }: { icon: string; value: number; onChange(value: number): void }) {
  // The same text serves as title of the icon and as label of the field. Values are kept between
  // 0.1 and 10.
  const name = useText()(`textEditor.${icon}`)
  return (
    <span className="text-editor-factor" title={name}>
      <Icon name={icon} size={16} />
      <PlainNumberField {...field} label={name} field={{ min: 0.1, max: 10 }} />
    </span>
  )
}

interface Props {
  /**
   * The session is changed in place through its methods; the bar does not replace it.
   */
  session: TextSession
  /** What is typed next belongs to the text again. */
  onChosen(): void
}

/** Signs to choose from, as the drawing will show them. */
function Symbols({ session, onDone, onChosen }: Props & { onDone(): void }) {
  const text = useText()
  const { dialogs } = useKit()
  const fonts = session.shown.fonts as DbFontStore
  return (
    <div className="text-editor-symbols" role="presentation" onMouseDown={(event) => event.preventDefault()}>
      <div>
        {TEXT_EDITOR_SYMBOLS.map((symbol) => (
          <button
            key={`${symbol.font} ${symbol.text}`}
            type="button"
            aria-label={symbol.font ? `${symbol.font} ${symbol.text}` : symbol.text}
            onClick={() => {
              // The font goes along as the symbol has it, so it is undefined for one without a
              // font of its own. The picture of such a symbol is drawn in the font of the session.
              session.insertSymbol(symbol.text, symbol.font)
              onDone()
            }}
          >
            <GlyphPicture fonts={fonts} family={symbol.font ?? session.font} letter={symbol.text} />
          </button>
        ))}
      </div>
      <button
        type="button"
        className="text-editor-more"
        onClick={() => {
          // The popover closes before the dialog opens. The keyboard goes back to the text when
          // the dialog has closed, not yet here.
          onDone()
          dialogs.showDialog(
            dialogKeys.glyphs,
            { fonts, font: session.font },
            (event) => event === 'closed' && onChosen(),
          )
        }}
      >
        {text('textEditor.moreSymbols')}
      </button>
    </div>
  )
}

/** What letters can look like, above the text that is being written. */
export function TextBar({ session, onChosen }: Props): ReactNode {
  const text = useText()
  const { dialogs } = useKit()
  // Held here because two sides change it: the popover on clicks, and the symbol list through
  // onDone when something was chosen.
  const [isChoosing, setIsChoosing] = useState(false)
  // Text style, line spacing and width factor are offered further down just where
  // request.isOwnText is set.
  const { request, attributes } = session
  const styles = session.shown.drawing.textStyles
  // May be a style that is not among those of the drawing. The field then shows its name, since
  // its id would match no option.
  const style = session.textStyle
  /** A list keeps the keyboard, but what is typed next belongs to the text. */
  const choose = (change: () => void) => {
    // The change comes first, so the session already has it when the text gets the keyboard back.
    // The text height does not go through here: its field would lose the keyboard while somebody
    // still types a number.
    change()
    onChosen()
  }
  // The dialog starts with the fraction as it is at the click, and the session is written to on
  // confirm alone.
  const editFraction = () =>
    dialogs.showDialog(dialogKeys.fraction, { fraction: session.fraction }, (event, fraction?: Fraction) => {
      if (event === 'confirm' && fraction) session.writeFraction(fraction)
      // Comes after cancelling as well, so the keyboard returns to the text either way.
      if (event === 'closed') onChosen()
    })
  return (
    <>
      {request.isOwnText && (
        <span className="text-editor-style">
          <FieldSelect<string>
            label={text('word.textStyle')}
            // The one that is there without any has no place in the list.
            value={styles.includes(style) ? style.selId : style.attrs.name}
            options={styles.map((one) => ({ value: one.selId, label: one.attrs.name }))}
            onChange={(id) => choose(() => session.setTextStyle(id))}
          />
        </span>
      )}
      <span className="text-editor-font">
        <FontField
          label={text('textEditor.font')}
          value={session.font}
          onChange={(font) => choose(() => session.setFont(font))}
        />
      </span>
      <span className="text-editor-size">
        <LengthField
          label={text('noun.property.textHeight')}
          value={session.size}
          field={{ min: 1e-6 }}
          onChange={(size) => session.setSize(size)}
        />
      </span>
      <i />
      {switches.map(({ key, letter }) => (
        <Tool
          key={key}
          icon={key}
          hint={letter && ` (Ctrl+${letter.toUpperCase()})`}
          isOn={session.has(key)}
          onClick={() => session.toggle(key)}
        />
      ))}
      <i />
      {alignments.map(({ value, icon }) => (
        <Tool key={value} icon={icon} isOn={session.alignment === value} onClick={() => session.setAlignment(value)} />
      ))}
      {request.isOwnText && (
        <>
          <Factor icon="lineSpacing" value={session.lineSpacing} onChange={(next) => session.setLineSpacing(next)} />
          <Factor icon="widthFactor" value={session.widthFactor} onChange={(next) => session.setWidthFactor(next)} />
        </>
      )}
      <i />
      <Tool icon="superscript" isOn={session.has('stack', 'up')} onClick={() => session.toggleScript('up')} />
      <Tool icon="subscript" isOn={session.has('stack', 'down')} onClick={() => session.toggleScript('down')} />
      <Tool icon="fraction" isOn={attributes.stackType !== undefined} onClick={editFraction} />
      <Tool icon="circled" isOn={session.isCircled} onClick={() => session.toggleCircle()} />
      <Popover
        open={isChoosing}
        onOpenChange={setIsChoosing}
        trigger="click"
        placement="bottom"
        arrow={false}
        content={<Symbols session={session} onChosen={onChosen} onDone={() => setIsChoosing(false)} />}
      >
        <span>
          <Tool icon="symbol" isOn={isChoosing} />
        </span>
      </Popover>
      <i />
      <span className="text-editor-color">
        <ColorField
          label={text('textEditor.color')}
          value={session.color}
          onChange={(color) => choose(() => session.setColor(color))}
        />
      </span>
      <Tool icon="clearFormat" onClick={() => session.clearFormat()} />
    </>
  )
}
