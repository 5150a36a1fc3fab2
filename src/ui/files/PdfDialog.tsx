import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { DEFAULT_PAPER, papers } from '#commands/print/papers.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { OptionsField } from '../fields/FieldSelect.tsx'
import TextField from '../fields/TypedField.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/DialogHost.tsx'

const LAST_SIZE = 'exportRegionPDF.size'

/** What a region of the drawing is saved as, before it is picked. */
export default function PdfDialog({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  const [fileName, setFileName] = useState(() => String(drawing.attrs.name ?? ''))
  const [size, setSize] = useState(() => {
    const last = lastUsed.get<string>(LAST_SIZE, DEFAULT_PAPER)
    return papers.has(last) ? last : DEFAULT_PAPER
  })
  return (
    <DialogFrame
      dialog={dialog}
      name="pdf"
      header={{ titleIntlId: 'cmd.exportRegionPDF' }}
      footer={['cancel', { mode: 'confirm', intlId: 'download.pickRegion', type: 'primary' }]}
      width={320}
      value={{ fileName, size }}
      clickEvent={(mode) => {
        if (mode === 'confirm') lastUsed.set(LAST_SIZE, size)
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
