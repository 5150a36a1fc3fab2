/*
 * Makes smaller copies of pictures that have more pixels than the wanted resolution needs. A dry
 * run paints the pages on a surface that only records how large pictures become, and these sizes
 * then set how far each one shrinks. Pictures that need no shrinking are left out of the result.
 */
import type { LaidOutPage } from './makePdf.ts'
import type { Picture, Surface } from './surface.ts'

const MM_PER_INCH = 25.4
const JPEG_QUALITY = 0.9
const isJpeg = ([first]: Uint8Array): boolean => first === 0xff

/** How large each picture becomes on paper, in millimetres. The largest place counts. */
function sizesOnPaper(pages: readonly LaidOutPage[]): Map<Picture, { width: number; height: number }> {
  const sizes = new Map<Picture, { width: number; height: number }>()
  const surface: Surface = {
    stroke() {},
    fill() {},
    // Has to draw, or pictures inside a clip would go unmeasured.
    clip: (_rings, draw) => draw(),
    picture(picture, { a, b, c, d }) {
      const { width, height } = sizes.get(picture) ?? { width: 0, height: 0 }
      // Lengths of the frame's two edges, which hold for turned pictures too.
      sizes.set(picture, { width: Math.max(width, Math.hypot(a, b)), height: Math.max(height, Math.hypot(c, d)) })
    },
  }
  for (const { paint } of pages) paint(surface)
  return sizes
}

/** Pictures with more dots on an inch than wanted, with as many as wanted. */
export async function coarsePictures(pages: readonly LaidOutPage[], dpi: number): Promise<Map<Picture, Uint8Array>> {
  const coarse = new Map<Picture, Uint8Array>()
  if (!pages.some(({ pictures }) => pictures.size)) return coarse
  for (const [picture, size] of sizesOnPaper(pages)) {
    const image = await createImageBitmap(new Blob([picture.bytes as Uint8Array<ArrayBuffer>]))
    const most = Math.max(size.width / image.width, size.height / image.height)
    // Taking the coarser direction keeps both at the wanted resolution or above. For 50.8 mm from
    // 1200 pixels at 300 dpi the factor is 0.5, which leaves 600.
    const factor = (most * dpi) / MM_PER_INCH
    if (factor < 1) {
      const canvas = new OffscreenCanvas(
        Math.max(1, Math.round(image.width * factor)),
        Math.max(1, Math.round(image.height * factor)),
      )
      const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
      context.imageSmoothingQuality = 'high'
      context.drawImage(image, 0, 0, canvas.width, canvas.height)
      // PNG keeps transparency, which JPEG can't hold, and ignores the quality.
      const type = isJpeg(picture.bytes) ? 'image/jpeg' : 'image/png'
      const blob = await canvas.convertToBlob({ type, quality: JPEG_QUALITY })
      coarse.set(picture, new Uint8Array(await blob.arrayBuffer()))
    }
    image.close()
  }
  return coarse
}
