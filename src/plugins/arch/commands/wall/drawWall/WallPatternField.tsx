/*
 * Offers the hatch patterns as a drop-down list in which each option shows a small drawn sample
 * beside its label. The options are built from the material patterns and the general pattern
 * names, and are rebuilt only when the text function changes. The chosen name goes straight to the
 * caller through onChange.
 */
import { useMemo } from 'react'
import { getPattern, patternNames } from '#database/entities/hatch/patterns.ts'
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'
import { patternPath, PICTURE_SIZE } from '#ui/hatchPanel/patternPicture.ts'
import { MaterialNameEnum, materialPatterns } from '../../../shared/materials.ts'
import './wallPanel.css'

const SOLID = 'SOLID'
const materialKeys = Object.keys(MaterialNameEnum) as (keyof typeof MaterialNameEnum)[]

/** A pattern with its picture: those of the materials first. */
export default function WallPatternField({ id, value, onChange }: FieldProps<string>) {
  const text = useText()
  const options = useMemo(() => {
    /** Those of materials are stored under Chinese names. */
    const labelOf = (name: string) => {
      // A pattern used by several materials takes the label of the first one found. SOLID has its
      // own label whatever material uses it, and a name that belongs to no material is shown as it
      // is.
      const material = materialKeys.find((key) => materialPatterns[MaterialNameEnum[key]] === name)
      return name === SOLID ? text('hatchPanel.solid') : material ? text(`arch.material.${material}`) : name
    }
    // A Set keeps the first place of a repeated name, so a material's pattern stays at the top
    // even if patternNames has it too.
    const names = [...new Set([...Object.values(materialPatterns), ...patternNames])]
    return names.map((name) => ({
      value: name,
      label: (
        <span className="wall-pattern">
          <svg viewBox={`0 0 ${PICTURE_SIZE} ${PICTURE_SIZE}`} aria-hidden="true">
            {name === SOLID ? (
              <rect width={PICTURE_SIZE} height={PICTURE_SIZE} />
            ) : (
              <path d={patternPath(getPattern(name) ?? [])} />
            )}
          </svg>
          {labelOf(name)}
        </span>
      ),
    }))
  }, [text])
  return <ListSelect id={id} options={options} value={value} onChange={onChange} />
}
