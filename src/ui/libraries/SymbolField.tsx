import type { Major } from '#database/library/symbolLibrary.ts'
import { useEditor } from '../kit/context.ts'
import type { FieldProps } from '../kit/dialogs/ParamPanel.tsx'
import { SymbolLibraryBrowser } from './SymbolLibraryBrowser.tsx'

/** The identifier of a symbol, as a parameter of a command. The drawing has the symbol by the time it is told. */
export default function SymbolField({ field: { library }, value, onChange }: FieldProps<string>) {
  const drawing = useEditor()?.drawing
  if (!drawing || !library) return null
  const { major, ...more } = library
  return (
    <SymbolLibraryBrowser
      drawing={drawing}
      major={major as Major}
      picksFirst
      {...more}
      value={value || undefined}
      onChange={({ id }) => onChange(id)}
    />
  )
}
