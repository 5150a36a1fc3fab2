import { formatFontFamilyName } from '#database/entities/text/families.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import { useMemo } from 'react'
import { useEditor } from '../kit/context.ts'
import { FieldSelect } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'

interface Props extends FieldInputs<string> {
  /** Only fonts for Chinese and its neighbours, or none. */
  isBig?: boolean
  onOpenChange?(isOpen: boolean): void
}

/** A font that the program can load. One that it can't is shown by its name. */
export default function FontField({ value, isBig, field: _field, ...props }: Props) {
  const fonts = useEditor()?.drawing.fontStore as DbFontStore | undefined
  const options = useMemo(() => {
    const maps = fonts ? [fonts.personFontMap, fonts.teamFontMap, fonts.systemFontMap] : []
    const entries = maps.flatMap((map) => [...map.values()])
    const names = entries.filter((entry) => !isBig || entry.isBig).map((entry) => entry.value)
    return [...new Set(names)].sort().map((name) => ({ value: name }))
  }, [fonts, isBig])
  return (
    <FieldSelect<string>
      {...props}
      showSearch
      allowClear={isBig}
      value={formatFontFamilyName(value) || undefined}
      options={options}
      onChange={(name) => props.onChange(name ?? '')}
    />
  )
}
