import { layOut, type PdfPage } from '../pdf/makePdf.ts'
import { SvgSurface } from './svgSurface.ts'

/** The page as a picture of vectors. Letters are outlines, so it looks the same where their font is missing. */
export async function makeSvg(page: PdfPage): Promise<Blob> {
  const [{ paper, paint }] = await layOut([page])
  const surface = new SvgSurface()
  paint(surface)
  return new Blob(surface.end(paper), { type: 'image/svg+xml' })
}
