import type { PictureSource } from '../geometry/target.ts'
import type { Painter } from './painter.ts'
import { SourceLoader } from './sourceLoader.ts'

type Picture = HTMLImageElement | HTMLCanvasElement | ImageBitmap

/** The textures of pictures. Each source is fetched once, however many entities show it. */
export class PictureStore {
  /** Nothing stands for a picture that is on its way or that could not be had. */
  private readonly sources = new Map<unknown, Picture | undefined>()
  private readonly loader = new SourceLoader()
  private textures = new Map<unknown, WebGLTexture>()

  constructor(
    private painter: Painter,
    private readonly arrived: () => void,
  ) {}

  /** After a lost context textures are made again from what was fetched. */
  setPainter(painter: Painter): void {
    this.painter = painter
    this.textures = new Map()
  }

  getTexture({ sourceId, sourceHref, sourceImg }: PictureSource): WebGLTexture | undefined {
    const key = sourceImg ?? (sourceId || sourceHref)
    const known = this.textures.get(key)
    if (known) return known
    if (sourceImg && !this.sources.has(key)) this.sources.set(key, sourceImg as Picture)
    if (!this.sources.has(key) && sourceHref) {
      this.sources.set(key, undefined)
      void this.load(sourceId || sourceHref, sourceHref)
    }
    const source = this.sources.get(key)
    if (!source?.width) return undefined
    const texture = this.painter.createPicture(fitting(source, this.painter.gl.getParameter(0x0d33)))
    this.textures.set(key, texture)
    return texture
  }

  private async load(key: string, address: string): Promise<void> {
    const picture = await this.loader.loaderSource(key, address)
    // The place of a picture that can't be had stays empty.
    if (!picture) return
    this.sources.set(key, picture)
    this.arrived()
  }
}

/** Scans may be larger than a texture can be. */
function fitting(picture: Picture, limit: number): Picture {
  const factor = limit / Math.max(picture.width, picture.height)
  if (factor >= 1) return picture
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.floor(picture.width * factor))
  canvas.height = Math.max(1, Math.floor(picture.height * factor))
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}
