/*
 * Asks for a file name and a sheet size before a drawing is saved as PDF. Both are handed to the
 * frame as the dialog's value, and a region is picked outside this component. The button for the
 * whole drawing goes another way: it gives a request to the editor's download manager, which calls
 * back for the document once the place for the file is settled.
 */
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { DEFAULT_PAPER, papers } from '#commands/print/papers.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { OptionsField } from '../fields/FieldSelect.tsx'
import TextField from '../fields/TypedField.tsx'
import { useEditor, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { fileNameOf } from '#commands/print/pdfName.ts'

const LAST_SIZE = 'exportRegionPDF.size'

/** What the drawing or a region of it is saved as; the region is picked afterwards. */
export default function PdfDialog({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  const editor = useEditor()
  const [fileName, setFileName] = useState(() => String(drawing.attrs.name ?? ''))
  // The stored key is checked against the papers, because a size that is not offered would leave
  // the field without a matching option.
  const [size, setSize] = useState(() => {
    const last = lastUsed.get<string>(LAST_SIZE, DEFAULT_PAPER)
    return papers.has(last) ? last : DEFAULT_PAPER
  })
  const saveAll = () => {
    const { downloads } = editor ?? {}
    // Drawing and type make up the manager's key, so the report sent from exportDrawing must carry
    // the same two to reach this request's record.
    const notice = { drawingId: drawing.id as string, type: 'pdf' }
    // Nothing may be awaited before this call, since the browser shows its file picker only in
    // answer to a click.
    void downloads?.initNotification({
      ...notice,
      fileName: fileNameOf(fileName, 'pdf'),
      async exportDrawing() {
        void downloads.notify({ ...notice, stage: 3 })
        // A failure to load or to draw rejects here, and the manager turns it into a failed
        // record.
        return editor && (await import('./drawingPage.ts')).pdfOf(editor, size)
      },
    })
  }
  return (
    <DialogFrame
      dialog={dialog}
      name="pdf"
      header={{ titleIntlId: 'cmd.exportRegionPDF' }}
      footer={[
        'cancel',
        { mode: 'all', intlId: 'noun.print.wholeDrawing' },
        { mode: 'confirm', intlId: 'download.pickRegion', type: 'primary' },
      ]}
      width={320}
      value={{ fileName, size }}
      clickEvent={(mode) => {
        if (mode !== 'cancel') lastUsed.set(LAST_SIZE, size)
        if (mode === 'all') saveAll()
      }}
    >
      <div className="param-fields">
        <div>
          <label htmlFor="pdf-name">{text('download.fileName')}</label>
          <TextField id="pdf-name" value={fileName} onChange={setFileName} />
        </div>
        <div>
          <label htmlFor="pdf-size">{text('download.sheetSize')}</label>
          <OptionsField
            id="pdf-size"
            value={size}
            options={[...papers.keys()].map((key) => ({
              value: key,
              label: key.replace('full', text('noun.print.full')),
            }))}
            onChange={setSize}
          />
        </div>
      </div>
    </DialogFrame>
  )
}
