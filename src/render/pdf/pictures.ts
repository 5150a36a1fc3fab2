/*
 * Fetches the pictures that a PlotRenderer has noted and returns their bytes under the same keys.
 * PNG and JPEG pass through as they are; the rest takes a detour over a canvas, which needs a
 * browser.
 */
import type { PictureSource } from './plotRenderer.ts'
import type { Picture } from './surface.ts'

/**
 * The first two bytes tell: 89 50 begins a PNG, ff d8 a JPEG. Empty data is neither.
 */
const isKnown = ([a, b]: Uint8Array): boolean => (a === 0x89 && b === 0x50) || (a === 0xff && b === 0xd8)

/** Pages hold PNG and JPEG; anything else that a browser can show is drawn into one. */
async function redrawn(image: CanvasImageSource & { width: number; height: number }): Promise<Uint8Array | undefined> {
  const canvas = document.createElement('canvas')
  canvas.width = image.width || 1
  canvas.height = image.height || 1
  canvas.getContext('2d')?.drawImage(image, 0, 0)
  // Without a type the canvas writes a PNG; null means that it couldn't.
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done))
  return blob ? new Uint8Array(await blob.arrayBuffer()) : undefined
}

async function bytesOf({ href, image }: PictureSource): Promise<Uint8Array | undefined> {
  if (image) return redrawn(image as HTMLCanvasElement)
  if (!href) return undefined
  const answer = await fetch(href)
  if (!answer.ok) return undefined
  const bytes = new Uint8Array(await answer.arrayBuffer())
  if (isKnown(bytes)) return bytes
  const shown = new Image()
  // Set before the source, or a picture from elsewhere would taint the canvas and toBlob would
  // throw.
  shown.crossOrigin = 'anonymous'
  shown.src = href
  await shown.decode()
  return redrawn(shown)
}

/** What can't be had isn't on the screen either, and is left out. */
export async function loadPictures(sources: ReadonlyMap<string, PictureSource>): Promise<Map<string, Picture>> {
  const pictures = new Map<string, Picture>()
  await Promise.all(
    [...sources].map(async ([key, source]) => {
      // Caught one by one, since a single failure would otherwise reject the whole Promise.all.
      const bytes = await bytesOf(source).catch(() => undefined)
      if (bytes) pictures.set(key, { bytes })
    }),
  )
  return pictures
}
