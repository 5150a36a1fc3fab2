/*
 * Builds the dialog for the dimension styles of a drawing. DimensionStyleManager describes to
 * StyleManager how styles are listed, read, saved, created, renamed and removed, and gives it Form
 * as the part that edits one. Values leave a style through valuesOf and return through changesOf
 * when saved. Form works on one use at a time, either all dimensions or a narrower one, and
 * reports an edit as a patch under the key of that use.
 */
import { Tabs } from 'antd'
import { useCallback, useEffect, useId, useMemo, useState } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { writePath } from '#database/core/objects/properties.ts'
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import { DimensionStyleUses, type StyleGroups } from '#database/entities/dimension/style.ts'
import * as services from '#database/styles/dimensionStyles.ts'
import { OptionsField } from '../fields/FieldSelect.tsx'
import { useEditor, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { StyleFields } from '../styles/StyleFields.tsx'
import { Picture, type StyleFormProps, type StyleKind, StyleManager } from '../styles/StyleManager.tsx'
import { getDimPreview } from './dimensionPreview.ts'
import { getDifferentValues } from './differences.ts'
import './dimensionStyles.css'
import { sectionsOf, styleGroupNames } from './fields.ts'
import { changesOf, getAllDim, groupsOf, type StyleValues, styleUses, valuesOf } from './values.ts'

const { ALL_DIM, ALTERNATE } = DimensionStyleUses

/** Where an old record says that the length isn't fixed, it begins with this one. */
const FIXED_LENGTH = 5

/** How the shown values differ from those of the standard style, in one line. */
function Description({ drawing, groups }: { drawing: DbDrawing; groups: StyleGroups }) {
  const text = useText()
  const own = drawing.dimensionStyles.filter(({ attrs }) => attrs.parent_id === drawing.id) as DbDimensionStyle[]
  // Without a style marked as standard the first own one serves for comparison; without any, no
  // line is shown.
  const standard = own.find(({ attrs }) => attrs.standard) ?? own[0]
  if (!standard) return null
  // An id that no text style of the drawing has is shown as it is, and a missing one as empty
  // text.
  const nameOf = (id: unknown) => String(drawing.textStyles.find(({ selId }) => selId === id)?.attrs.name ?? id ?? '')
  const differences = getDifferentValues(groupsOf(valuesOf(standard), ALL_DIM), groups, text, nameOf)
  // For a standard style named S and the differences a and b this reads "S + a; b"; without
  // differences it is just "S".
  const said = [standard.attrs.name, ...(differences.length ? [differences.join('; ')] : [])].join(' + ')
  return (
    <p className="dimension-style-description" title={said}>
      {said}
    </p>
  )
}

function Form({ values, onChange, disabled, isCurrent }: StyleFormProps<StyleValues>) {
  const text = useText()
  const id = useId()
  const drawing = useEditor()?.drawing
  // Holds what was picked. The rest of the form must go by the use derived from it below, since
  // the pick may not be on offer for this style.
  const [chosen, setUse] = useState<DimensionStyleUses>(ALL_DIM)
  // Another style may have become current meanwhile.
  const use = chosen === ALTERNATE && !isCurrent ? ALL_DIM : chosen
  const groups = groupsOf(values, use)
  // Changes only with the drawing or the use, the two things it draws from besides the values
  // passed in. Without a drawing the picture is an empty string.
  const draw = useCallback(
    async (next: StyleValues) => (drawing ? getDimPreview(drawing, next, use) : ''),
    [drawing, use],
  )
  const change = (path: string, value: unknown) => {
    // A deep copy, so that writing the path leaves alone the groups this render is showing.
    const next = structuredClone(groups)
    writePath(next, path, value)
    const { extendLine } = next.line
    // Checked after every change, whichever field it came from: with the fixed length switched on,
    // a stored -1 becomes 5, while 2 stays.
    if (extendLine.fixedLengthDimLine && extendLine.fixLength < 0) extendLine.fixLength = FIXED_LENGTH
    // The patch has a single key, the use in view, and is built from the whole changed copy, not
    // from the one path. The button further down sends null under that key instead, so the use has
    // no values of its own.
    onChange({ [use]: getAllDim(next) })
  }
  // ALTERNATE is offered for the current style alone, in step with the fallback to ALL_DIM above.
  const uses = styleUses.filter((one) => one !== ALTERNATE || isCurrent)
  // The dot marks a use for which the style holds values of its own; ALL_DIM never gets one.
  const labelOf = (one: DimensionStyleUses) =>
    `${text(`dimensionStyle.use.${one}`)}${one !== ALL_DIM && values[one] ? ' •' : ''}`
  return (
    <div className="dimension-style">
      <Picture values={values} draw={draw} />
      {drawing && <Description drawing={drawing} groups={groups} />}
      <div className="dimension-style-use">
        <label htmlFor={id}>{text('dimensionStyle.use')}</label>
        <OptionsField
          id={id}
          value={use}
          options={uses.map((one) => ({ value: one, label: labelOf(one) }))}
          onChange={setUse}
        />
        {use !== ALL_DIM && (
          <button type="button" disabled={disabled || !values[use]} onClick={() => onChange({ [use]: null })}>
            {text('dimensionStyle.asAll')}
          </button>
        )}
      </div>
      <Tabs
        size="small"
        items={styleGroupNames.map((group) => ({
          key: group,
          label: text(`dimensionStyle.group.${group}`),
          children: sectionsOf(group, groups).map(({ message, fields }) => (
            <section key={message}>
              {message && <h4>{text(message)}</h4>}
              <StyleFields fields={fields} disabled={disabled} onChange={change} />
            </section>
          )),
        }))}
      />
    </div>
  )
}

/** The dimension styles of a drawing. */
export default function DimensionStyleManager({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  // Stays the same object until the drawing or the view changes, as the functions in it close over
  // both.
  const kind = useMemo(
    (): StyleKind<DbDimensionStyle, StyleValues> => ({
      titleIntlId: 'cmd.dimensionStyleManager',
      list: () => drawing.dimensionStyles as DbDimensionStyle[],
      changed: drawing.events.onDimStyleUpdate,
      valuesOf,
      // The service gets what changesOf makes of the style and the edited values, not the values
      // themselves.
      save: (style, values) => services.modifyDimensionStyle(drawing, view, style, changesOf(style, values)),
      // The copied values come first in the record, so the fields after them win: a copy of the
      // standard style becomes current but isn't standard itself.
      create: (name, values) => {
        // What was laid over the current style meanwhile isn't part of it.
        const record = { ...values, [ALTERNATE]: null, name, current: true, standard: false }
        return services.newlyBuildDimensionStyle(drawing, view, undefined, record)
      },
      isOneWord: true,
      rename: (style, name) => services.renameDimensionStyle(drawing, view, style, name),
      remove: (style) => services.deleteDimensionStyle(drawing, view, style),
      setCurrent: (style) => services.setCurrentDimensionStyle(drawing, view, style),
      Form,
    }),
    [drawing, view],
  )
  // Sees to it that the drawing has a current style once the dialog is up: a default one is
  // created if none is found, and one that is found but not noted in the drawing's choices is set.
  // Neither call is awaited, so the dialog shows meanwhile.
  useEffect(() => {
    const current = services.findCurrentDimensionStyle(drawing)
    if (!current) void services.createDefaultDimensionStyle(drawing, view)
    else if (!drawing.choices.isCurrent(current)) void services.setCurrentDimensionStyle(drawing, view, current)
  }, [drawing, view])
  return <StyleManager dialog={dialog} drawing={drawing} kind={kind} width={760} />
}
