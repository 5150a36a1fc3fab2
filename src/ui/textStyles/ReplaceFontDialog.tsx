/*
 * Lists the missing fonts with a field for the replacement of each, and draws a picture of the row
 * in use. The choices are kept by missing name and start from a usual font for the kind. A change
 * of row or choice asks for a new picture; confirming turns the choices into a map for
 * replaceAllFont. Drawing and view stay out of sight behind the functions passed in.
 */
import { useEffect, useState } from 'react'
import FontField from '../fields/FontField.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import '../styles/styles.css'
import type { AbsentFont, Replacements } from './missingFonts.ts'
import './textStyles.css'

interface Inputs {
  absentFontList: readonly AbsentFont[]
  replaceAllFont(replacements: Replacements): Promise<void>
  onFocusFont(name: string): void
  getTextPreviewUrlByFontName(fontName: string, bigFontFileName?: string): Promise<string>
}

/**
 * Merges the inputs of this dialog into the shared interface, under the same key by which the
 * panel is registered and shown.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    'replace-font-dialog': Inputs
  }
}

/** Drawings name their big fonts for Chinese letters, which most others lack. */
const usual = { shx: 'simplex', big: 'gbcbig' } as const

/** Lets the user choose other fonts for those that are missing. */
export default function ReplaceFontDialog(props: DialogContentProps<Inputs>) {
  const { dialog, absentFontList, replaceAllFont, onFocusFont, getTextPreviewUrlByFontName } = props
  const text = useText()
  // Computed on the first render alone. A list of { name: 'lost', source: 'shx' } starts as {
  // lost: 'simplex' }.
  const [chosen, setChosen] = useState<Readonly<Record<string, string>>>(() =>
    Object.fromEntries(absentFontList.map(({ name, source }) => [name, usual[source]])),
  )
  // Undefined for an empty list, which is why the uses below check it.
  const [shown, setShown] = useState(absentFontList[0])
  const [picture, setPicture] = useState('')
  const font = shown && chosen[shown.name]
  useEffect(() => {
    // Pictures can arrive out of order; the cleanup makes a late one for an earlier choice go
    // unused.
    let isWanted = true
    // A big font is passed second, beside a usual main font; another font goes alone as the main
    // one.
    const fonts: [string, string?] = shown?.source === 'big' ? [usual.shx, font] : [font]
    if (font) void getTextPreviewUrlByFontName(...fonts).then((next) => isWanted && setPicture(next))
    return () => {
      isWanted = false
    }
  }, [font, shown, getTextPreviewUrlByFontName])

  // An emptied field drops out here, so that font keeps its name in the drawing.
  const replace = () => replaceAllFont(new Map(Object.entries(chosen).filter(([, next]) => next)))
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'missingFonts.title' }}
      width={440}
      // The texts that use a font can be seen meanwhile.
      mask={false}
      footer={['cancel', { mode: 'confirm', intlId: 'missingFonts.replace' }]}
      clickEvent={async (mode) => {
        if (mode === 'confirm') await replace()
      }}
    >
      <div className="style-picture">{picture && <img src={picture} alt="" draggable={false} />}</div>
      <ul className="missing-fonts">
        {absentFontList.map((entry) => (
          <li key={entry.name} aria-current={entry === shown} onFocus={() => setShown(entry)}>
            <button type="button" title={text('missingFonts.find')} onClick={() => onFocusFont(entry.name)}>
              <Icon name="find" size={16} />
            </button>
            <span title={entry.name}>{entry.name}</span>
            <span>{text(`missingFonts.${entry.source}`)}</span>
            <FontField
              label={text('missingFonts.by', { name: entry.name })}
              value={chosen[entry.name]}
              onChange={(next) => {
                // Brings the picture to this row even if the change came without focus on it.
                setShown(entry)
                setChosen((known) => ({ ...known, [entry.name]: next }))
              }}
            />
          </li>
        ))}
      </ul>
    </DialogFrame>
  )
}
