/*
 * Shows the pages of a print job one at a time in a dialog. One effect lays out the whole `pages`
 * array and keeps the result in state; another paints the chosen page on the canvas whenever that
 * result or the page index changes, so nothing is painted before the layout has arrived.
 */
import { Button } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { paintOnCanvas } from '#render/pdf/canvasSurface.ts'
import { type LaidOutPage, layOut, type PdfPage } from '#render/pdf/makePdf.ts'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import './print.css'

/** Beside and above the page, in pixels. */
const AROUND = { width: 160, height: 260 }

interface Inputs {
  pages: PdfPage[]
  /** What the main button says. */
  purpose: string
}

/** The pages as they will be printed, on grey. */
export default function PrintPreview({ dialog, pages, purpose }: DialogContentProps<Inputs>) {
  const text = useText()
  const canvas = useRef<HTMLCanvasElement>(null)
  const [laidOut, setLaidOut] = useState<LaidOutPage[]>()
  const [at, setAt] = useState(0)
  // A new array, even with equal pages, starts the layout again. `void` hides the promise from
  // React, which expects nothing but a cleanup function from an effect.
  useEffect(() => void layOut(pages).then(setLaidOut), [pages])
  useEffect(() => {
    if (!laidOut || !canvas.current) return
    const sharpness = window.devicePixelRatio
    // Device pixels: a window 1160 wide at a ratio of 2 leaves (1160 - 160) * 2 = 2000.
    const room = { width: (innerWidth - AROUND.width) * sharpness, height: (innerHeight - AROUND.height) * sharpness }
    void paintOnCanvas(canvas.current, laidOut[at], room).then(() => {
      // The dialog may have closed during painting, which empties the ref.
      if (!canvas.current) return
      // Back to CSS pixels, or the page would look twice as wide at a ratio of 2.
      canvas.current.style.width = `${canvas.current.width / sharpness}px`
      canvas.current.dataset.page = String(at + 1)
    })
  }, [laidOut, at])
  return (
    <DialogFrame
      dialog={dialog}
      name="print-preview"
      header={{ titleIntlId: 'noun.print.preview' }}
      footer={['cancel', { mode: 'confirm', intlId: purpose }]}
      width="fit-content"
    >
      <div className="print-desk">
        <canvas ref={canvas} />
      </div>
      {pages.length > 1 && (
        <div className="print-row print-pages">
          <Button size="small" disabled={!at} onClick={() => setAt(at - 1)}>
            {text('noun.print.before')}
          </Button>
          <span>{`${at + 1} / ${pages.length}`}</span>
          <Button size="small" disabled={at + 1 >= pages.length} onClick={() => setAt(at + 1)}>
            {text('noun.print.after')}
          </Button>
        </div>
      )}
    </DialogFrame>
  )
}
