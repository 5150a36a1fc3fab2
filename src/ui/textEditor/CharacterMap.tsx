/*
 * Shows the glyphs of a font page by page and gathers the clicked ones in a text that can also be
 * edited by hand. Font, page and chosen text are state of the dialog; the glyphs follow from font
 * and page. Copying puts the text on the clipboard and leaves the dialog open.
 */
import { Button, Pagination } from 'antd'
import { useMemo, useState } from 'react'
import { copyText } from '#common/page/clipboard.ts'
import { tell } from '#common/program/notify.ts'
import type { FontGlyph, TextFont } from '#database/entities/text/font.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import FontField from '../fields/FontField.tsx'
import TextField from '../fields/TypedField.tsx'
import { useEventValue, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { runsToHtml } from './clipboard.ts'
import { glyphItems, PAGE_SIZE } from './glyphItems.ts'
import { GlyphOutline } from './GlyphPicture.tsx'
import './textEditor.css'

interface Inputs {
  fonts: DbFontStore
  /** Shown first. */
  font: string
}

/**
 * Adds the inputs of this panel to the shared list by its key, so whoever opens it under that name
 * is checked for passing both fonts and font.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    glyphTableTextEditor: Inputs
  }
}

/** Every letter of a font. The chosen ones are copied together with the font. */
export default function CharacterMap({ dialog, fonts, font: first }: DialogContentProps<Inputs>) {
  const text = useText()
  const [family, setFamily] = useState(first)
  const [page, setPage] = useState(1)
  const [chosen, setChosen] = useState('')
  // The font may not be there yet; it is looked up again when the store tells of loaded fonts.
  const font = useEventValue(fonts.onFontsLoaded, () => fonts.get(family))
  // Without a font there are no items and so no buttons, which the casts in the markup rely on.
  const items = useMemo(() => (font ? glyphItems(font, page) : []), [font, page])

  const open = (next: string) => {
    setFamily(next)
    // The next font may have fewer pages than the one shown now.
    setPage(1)
    // The copy names one font for the whole text, so letters picked from the former font cannot
    // stay.
    setChosen('')
    // Nobody waits for the loading here: onFontsLoaded brings the glyphs in.
    void fonts.addFontFamily(next)
  }
  const copy = async () => {
    const runs = [{ insert: chosen, attributes: { font: family } }]
    // A target that takes HTML gets the font as well, any other just the letters. If copying
    // fails, the message below is not shown.
    await copyText({ 'text/html': runsToHtml(runs), 'text/plain': chosen })
    tell('characterMap.copied', {}, 'success')
  }
  return (
    <DialogFrame dialog={dialog} header={{ titleIntlId: 'characterMap.title' }} footer={false} width={560}>
      <div className="character-map">
        <FontField label={text('textEditor.font')} value={family} onChange={open} />
        <div className="character-map-cells" role="group" aria-label={family}>
          {items.map(({ str, name, glyph }) => (
            <button
              key={`${str} ${name}`}
              type="button"
              title={name}
              aria-label={str}
              onClick={() => setChosen(chosen + str)}
            >
              <GlyphOutline font={font as TextFont} glyph={glyph as FontGlyph} />
            </button>
          ))}
        </div>
        <Pagination
          size="small"
          current={page}
          pageSize={PAGE_SIZE}
          total={font?.glyphs.length ?? 0}
          showSizeChanger={false}
          hideOnSinglePage
          onChange={setPage}
        />
        <div className="character-map-chosen">
          <TextField label={text('characterMap.chosen')} value={chosen} onChange={setChosen} />
          <Button type="primary" disabled={!chosen} onClick={copy}>
            {text('characterMap.copy')}
          </Button>
        </div>
      </div>
    </DialogFrame>
  )
}
