import { useEditor } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { SymbolLibraryBrowser } from '#ui/libraries/SymbolLibraryBrowser.tsx'
import { deviceLibrary } from './libraryTree.ts'

/** The symbol of a device, from the library of the program or from one's own. */
export default function DeviceSymbolField({ value, onChange }: FieldProps<string>) {
  const drawing = useEditor()?.drawing
  if (!drawing) return null
  return (
    <SymbolLibraryBrowser
      drawing={drawing}
      major="electric"
      arrangement={deviceLibrary}
      value={value || undefined}
      picksFirst
      onChange={({ id }) => onChange(id)}
    />
  )
}
