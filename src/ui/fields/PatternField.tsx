/*
 * Offers the hatch patterns of the table, with SOLID put first, and draws the same cell for the
 * entries of the list and for the chosen value.
 */
import { SOLID } from '#commands/draw/hatch/settings.ts'
import { getPattern, patternNames } from '#database/entities/hatch/patterns.ts'
import { fitted, PICTURE_SIZE, patternPath } from '../hatchPanel/patternPicture.ts'
import { useText } from '../kit/context.ts'
import { FieldSelect } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'

/** A pattern with a small picture. One that the table doesn't have is named alone. */
function PatternCell({ name }: { name: string }) {
  const text = useText()
  // A name outside the table yields no pattern. SOLID then still gets a picture, a filled square,
  // while another name stands without one.
  const pattern = getPattern(name)
  return (
    <span className="field-row">
      {(pattern || name === SOLID) && (
        <svg className="pattern-sign" viewBox={`0 0 ${PICTURE_SIZE} ${PICTURE_SIZE}`} aria-hidden="true">
          {pattern ? <path d={patternPath(fitted(pattern))} /> : <rect width={PICTURE_SIZE} height={PICTURE_SIZE} />}
        </svg>
      )}
      <span>{name === SOLID ? text('hatchPanel.solid') : name}</span>
    </span>
  )
}

/** The name of a hatch pattern. */
export default function PatternField({ value, field: _field, ...props }: FieldInputs<string>) {
  // An empty name becomes undefined, so the select counts as having no value instead of showing a
  // cell without text. `field` is taken out so that it isn't passed on to the select.
  return (
    <FieldSelect<string>
      {...props}
      showSearch
      value={value || undefined}
      options={[SOLID, ...patternNames].map((name) => ({ value: name }))}
      optionRender={({ value: name }) => <PatternCell name={String(name)} />}
      labelRender={({ value: name }) => <PatternCell name={String(name)} />}
    />
  )
}
