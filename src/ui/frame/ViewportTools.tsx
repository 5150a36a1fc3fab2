/*
 * Offers, on a sheet, a button that changes between paper and viewport, and for the viewport in
 * question a list of scales and a lock. ViewportTools listens only for a change of space;
 * SheetTools exists only on a sheet and also follows the view, the selection and updated entities.
 * Changes go to sheetWork, and what is shown is read back from the editor after these events.
 */
import { LockOutlined, UnlockOutlined } from '@ant-design/icons'
import { Tooltip } from 'antd'
import { useMemo } from 'react'
import { standardScales } from '#database/entities/viewport/fit.ts'
import { type DbViewport, isDbViewport } from '#database/entities/viewport/viewport.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { scaleOf } from '#editor/view/camera.ts'
import { anyOf, useEditor, useEventValue, useText } from '../kit/context.ts'
import { FrameSelect } from '../kit/fields/FrameSelect.tsx'

/**
 * A scale within a ten-thousandth of a standard one takes its label. Otherwise four digits are
 * kept: 0.0123 becomes 1:81.3, and 2.5 becomes 2.5:1.
 */
const scaleName = (scale: number): string => {
  const known = standardScales.find(({ value }) => Math.abs(value - scale) < 1e-4 * value)
  const round = (n: number) => String(Number(n.toPrecision(4)))
  return known?.label ?? (scale < 1 ? `1:${round(1 / scale)}` : `${round(scale)}:1`)
}

/** The viewport in which the user works, or the only one that is selected. */
function viewportOf({ drawing, drawingView }: VelmoraEditor2d): DbViewport | undefined {
  const selected = drawing.selectSet.getSelectNum() === 1 ? drawing.selectSet.data.find(isDbViewport) : undefined
  // The active viewport goes before a selected one. Several selected objects count as none, even
  // if one of them is a viewport.
  return drawingView.sheet.active ?? selected
}

/** On a sheet: whether one works on the paper or in the model, and the scale at which the model is seen. */
export function ViewportTools() {
  const editor = useEditor()
  const isSheet = useEventValue(
    editor?.drawingView.viewEvents.spaceChanged,
    () => editor?.drawing.activeLayout !== undefined,
  )
  // In the model nothing has to listen to every movement of the view.
  return editor && isSheet ? <SheetTools editor={editor} /> : null
}

function SheetTools({ editor }: { editor: VelmoraEditor2d }) {
  const text = useText()
  const changes = useMemo(() => {
    const { drawing, drawingView: view } = editor
    const { spaceChanged, canvasTransformChanged } = view.viewEvents
    return anyOf(spaceChanged, canvasTransformChanged, drawing.selectSet.onChange, drawing.events.onUpdateEntity)
  }, [editor])
  const isInside = useEventValue(changes, () => editor.drawing.isActiveViewPort)
  const viewport = useEventValue(changes, () => viewportOf(editor))
  // Zero is only a filler without a viewport, for then the list that would show it is not drawn.
  const scale = useEventValue(changes, () =>
    viewport ? scaleOf(editor.drawingView.sheet.getCurrentMatrix(viewport) as never) : 0,
  )
  // A viewport without this attribute counts as unlocked.
  const isLocked = useEventValue(changes, () => viewport?.attrs.locked ?? false)
  const { sheetWork, sheet } = editor.drawingView
  // Labels are compared, not values, so a scale that is nearly standard is not listed twice. Any
  // other joins a copy of the list, sorted from large to small, and the shared standardScales
  // stays as it is.
  const own = { label: scaleName(scale), value: scale }
  // The list opens where the present scale stands.
  const scales = standardScales.some(({ label }) => label === own.label)
    ? standardScales
    : [...standardScales, own].sort((a, b) => b.value - a.value)

  const changeSpace = () => {
    // From the paper the way leads into the active or selected viewport, else into the first one
    // shown. If the sheet shows none, nothing happens.
    const [first] = sheet.shown
    if (isInside) sheetWork.leave()
    else if (viewport ?? first) sheetWork.enter(viewport ?? first)
  }
  return (
    <div className="viewport-tools">
      <Tooltip title={text(isInside ? 'footbar.toPaper' : 'footbar.toViewport')} mouseEnterDelay={0.6}>
        <button type="button" onMouseDown={(event) => event.preventDefault()} onClick={changeSpace}>
          {text(isInside ? 'footbar.inViewport' : 'footbar.onPaper')}
        </button>
      </Tooltip>
      {viewport && (
        <>
          <FrameSelect
            aria-label={text('noun.viewport.standardScale')}
            popupMatchSelectWidth={90}
            value={own.label}
            disabled={isLocked || !sheetWork.canChange}
            options={scales.map(({ label }) => ({ value: label, label }))}
            onSelect={(label) => {
              // The viewport's own odd scale is not among the standard ones, so choosing it again
              // changes nothing.
              const chosen = standardScales.find((one) => one.label === label)
              if (chosen) sheetWork.changeScale(viewport, chosen.value)
            }}
          />
          <Tooltip title={text('noun.viewport.locked')} mouseEnterDelay={0.6}>
            <button
              type="button"
              role="switch"
              aria-checked={isLocked}
              aria-label={text('noun.viewport.locked')}
              disabled={!sheetWork.canChange}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => sheetWork.setLocked(viewport, !isLocked)}
            >
              {isLocked ? <LockOutlined aria-hidden /> : <UnlockOutlined aria-hidden />}
            </button>
          </Tooltip>
        </>
      )}
    </div>
  )
}
