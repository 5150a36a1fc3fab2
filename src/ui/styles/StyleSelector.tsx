/*
 * Shows one kind of style in a drop-down and applies the choice either to the selection or to what
 * is drawn next. The style key decides which selected objects count, and the two callbacks supply
 * the list and the way to make a style current. The shown value is read from the drawing on each
 * render, so the events gathered here are what keeps it up to date.
 */
import { useMemo } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { FieldSelect } from '../fields/FieldSelect.tsx'
import { anyOf, useEditor, useEventCount, useText } from '../kit/context.ts'
import { assignStyle, type StyleKey, shownStyle } from './selectedStyles.ts'

interface Props<S extends DbObject> {
  label: string
  styleKey: StyleKey
  stylesOf(drawing: DbDrawing): readonly S[]
  setCurrent(drawing: DbDrawing, view: ViewHost, style: S): Promise<unknown>
}

/** The style of what is selected, else that of what is drawn next. */
export function StyleSelector<S extends DbObject>({ label, styleKey, stylesOf, setCurrent }: Props<S>) {
  const text = useText()
  const editor = useEditor()
  const drawing = editor?.drawing
  const changed = useMemo(() => {
    const { onDimStyleUpdate, onMleaderStyleUpdate, onCompleteCommit, lockChange } = drawing?.events ?? {}
    return anyOf(drawing?.selectSet.onChange, onDimStyleUpdate, onMleaderStyleUpdate, onCompleteCommit, lockChange)
  }, [drawing])
  useEventCount(changed)
  const styles = drawing ? stylesOf(drawing) : []
  // Differing styles in the selection give undefined, which is shown as the "multi" text. No
  // current style gives '', which becomes an empty field.
  const shown = drawing && shownStyle(drawing, styles, styleKey)
  const choose = (id: string) => {
    const style = styles.find(({ selId }) => selId === id)
    // assignStyle returns true as soon as one selected object has this kind of style, even if all
    // of them are locked. The current style then stays as it was.
    if (!editor || !drawing || !style || assignStyle(drawing, editor.drawingView, styleKey, id)) return
    // Styles of referenced drawings can be looked at, and not be drawn with.
    if (style.attrs.parent_id === drawing.id) void setCurrent(drawing, editor.drawingView, style)
  }
  return (
    <FieldSelect<string>
      label={text(label)}
      disabled={!drawing || Boolean(drawing.lock) || drawing.mode === DrawingMode.read}
      value={(shown ?? `*${text('noun.property.multi')}*`) || undefined}
      options={styles.map(({ selId, attrs }) => ({ value: selId, label: String(attrs.name) }))}
      onChange={choose}
    />
  )
}
