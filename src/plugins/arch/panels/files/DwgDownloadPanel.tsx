/*
 * Lets the user choose a format and asks the app to export the drawing in it. The formats are
 * those of fileKinds that the converts test lets through, the first being chosen at the start.
 * Confirming sends the format together with the current view and, if the box is ticked, the ids of
 * the selected objects.
 */
import { Checkbox, Radio } from 'antd'
import { useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LocalViewports } from '#editor/view/localViewports.ts'
import { converts } from '#ui/frame/systemInfo.ts'
import { usePage, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { fileKinds } from './fileKinds.ts'

/** The server turns the drawing into a file of another program. */
export default function DwgDownloadPanel({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  const { app } = usePage()
  const kinds = fileKinds.filter((kind) => converts(kind))
  const [fileType, setFileType] = useState(kinds[0])
  // The initializer runs at the first render only, so the count shown and the ids sent stay as
  // they were when the panel opened. Entries without an id turn into an empty array, which flatMap
  // drops.
  const [selected] = useState(() => drawing.selectSet.data.flatMap(({ id }) => id ?? []))
  const [isPart, setIsPart] = useState(false)
  /** Within the click: the browser asks where the file goes. */
  const save = () => {
    const seen = new LocalViewports(drawing.id ?? '').currentViewport()
    // With no current viewport the spread adds nothing and both inner values are undefined.
    const view = { ...seen, innerCenter: seen?.center, innerHeight: seen?.height }
    // Spreading false adds nothing, so without the tick there is no entityIds key at all, not an
    // empty list.
    void app.exportDrawing({ fileType, ...view, ...(isPart && { entityIds: selected }), needDownload: true })
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.figureExport' }}
      footer={['cancel', 'confirm']}
      width={320}
      clickEvent={(mode) => {
        if (mode === 'confirm') save()
      }}
    >
      <Radio.Group
        aria-label={text('arch.figureExport.kind')}
        value={fileType}
        options={kinds.map((value) => ({ value, label: value.toUpperCase() }))}
        onChange={({ target }) => setFileType(target.value)}
      />
      {selected.length > 0 && (
        <p>
          <Checkbox checked={isPart} onChange={({ target }) => setIsPart(target.checked)}>
            {text('arch.figureExport.selected', { count: selected.length })}
          </Checkbox>
        </p>
      )}
    </DialogFrame>
  )
}
