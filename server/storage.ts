import { createReadStream, mkdirSync, realpathSync, type ReadStream } from 'node:fs'
import { open, readdir, readFile, realpath, rm, writeFile } from 'node:fs/promises'
import { extname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { guid } from '#common/ids.ts'
import { readSvg, weighSvg } from '#common/svgWeight.ts'
import { Refusal } from './refusal.ts'
import { stepByStep } from './slices.ts'

/** What a page may show; everything else is only ever saved. */
const types: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.bmp': 'image/bmp',
  '.svg': 'image/svg+xml',
  '.pdf': 'application/pdf',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.woff': 'font/woff',
  '.webm': 'audio/webm',
  '.ogg': 'audio/ogg',
  '.m4a': 'audio/mp4',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
}

/** Filled by hand: its fonts are offered to everybody. */
export const FONT_FOLDER = 'fonts'

export interface StoredFile {
  stream: ReadStream
  size: number
  type: string
}

const isInside = (folder: string, path: string) => {
  const way = relative(folder, path)
  return way !== '' && way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way)
}

/** One such picture would hang the page of everybody who sees it. */
async function mustBeLight(bytes: Uint8Array): Promise<void> {
  if (await stepByStep(weighSvg(readSvg(bytes)))) throw new Refusal('HEAVY_PICTURE')
}

/** The folder of pictures, fonts and other files. No path leads out of it, nor does a link in it. */
export class Storage {
  private readonly folder: string
  /** Pictures that were looked at since the server started: some may be older than the check, or put there by hand. */
  private readonly light = new Set<string>()

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true })
    this.folder = realpathSync(folder)
  }

  private async locate(path: string): Promise<string> {
    const missing = () => new Refusal('FILE_NOT_FOUND')
    const wanted = resolve(this.folder, `.${sep}${path}`)
    if (path.includes('\0') || !isInside(this.folder, wanted)) throw missing()
    const real = await realpath(wanted).catch(() => {
      throw missing()
    })
    if (!isInside(this.folder, real)) throw missing()
    return real
  }

  async read(path: string): Promise<StoredFile> {
    const real = await this.locate(path)
    const file = await open(real)
    const stat = await file.stat()
    if (!stat.isFile()) {
      await file.close()
      throw new Refusal('FILE_NOT_FOUND')
    }
    const type = types[extname(real).toLowerCase()] ?? 'application/octet-stream'
    const state = `${real} ${stat.mtimeMs}`
    if (type === types['.svg'] && !this.light.has(state))
      try {
        await mustBeLight(await readFile(real))
        this.light.add(state)
      } catch (error) {
        await file.close()
        throw error
      }
    return { stream: createReadStream(real, { fd: file }), size: stat.size, type }
  }

  /** Keeps a file under a name that nobody can guess, and gives its path. */
  async write(bucket: string, name: string, bytes: Uint8Array | AsyncIterable<Uint8Array>): Promise<string> {
    if (!/^[\w-]{1,64}$/.test(bucket) || bucket === FONT_FOLDER) throw new Refusal('REQUEST_FAIL', { field: 'bucket' })
    const extension = /\.[a-z0-9]{1,8}$/i.exec(name)?.[0].toLowerCase() ?? ''
    if (extension === '.svg' && bytes instanceof Uint8Array) await mustBeLight(bytes)
    const path = `${bucket}/${guid()}${extension}`
    mkdirSync(join(this.folder, bucket), { recursive: true })
    const real = join(this.folder, path)
    const file = await open(real, 'wx')
    try {
      await writeFile(file, bytes)
        .then(() => file.sync())
        .finally(() => file.close())
    } catch (error) {
      // A part would keep the disk full.
      await rm(real, { force: true })
      throw error
    }
    return path
  }

  /** Names of the files in a folder, none when it does not exist. */
  async list(path: string): Promise<string[]> {
    const entries = await this.locate(path)
      .then((real) => readdir(real, { withFileTypes: true }))
      .catch(() => [])
    return entries
      .filter((entry) => entry.isFile())
      .map((entry) => entry.name)
      .sort()
  }
}
