import { createHash, randomUUID } from 'node:crypto'
import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir, rename, rm, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import type { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import {
  type Entry,
  fromRandomAccessReaderPromise,
  getFileNameLowLevel,
  RandomAccessReader,
  validateFileName,
} from 'yauzl'
import { PACKAGE_HEADER } from '#common/protocol/drawingPackages.ts'
import type { Paths } from '../config.ts'

/** Drawings and models are packed some ten times smaller; what unpacks to far more only fills the disk. */
const MOST_TIMES = 100
const SMALL = 64 * 1024 * 1024

const UTF8_NAMES = 0x800

class ArchiveReader extends RandomAccessReader {
  constructor(private readonly file: string) {
    super()
  }
  override _readStreamForRange(start: number, end: number): Readable {
    return createReadStream(this.file, { start: start + PACKAGE_HEADER, end: end + PACKAGE_HEADER - 1 })
  }
}

export const isModelPackage = (file: string): boolean => file.toLowerCase().endsWith('v3d')

/** Packages of one name in two places have two folders. */
export function packageFolder(file: string, paths: Pick<Paths, 'vmd' | 'v3d'>): string {
  const place = createHash('sha256').update(file).digest('hex').slice(0, 12)
  const name = basename(file)
    .replace(/\.[^.]*$/, '')
    .replace(/[^\p{L}\p{N} _-]/gu, '_')
    .slice(0, 60)
  return join(isModelPackage(file) ? paths.v3d : paths.vmd, `${name}-${place}`)
}

function nameOf({ generalPurposeBitFlag, fileNameRaw, extraFields }: Entry): string {
  const name = getFileNameLowLevel(generalPurposeBitFlag | UTF8_NAMES, fileNameRaw, extraFields, false)
  const problem = validateFileName(name)
  if (problem) throw new Error(problem)
  return name
}

export async function extractZipFile(file: string, folder: string): Promise<void> {
  const { size } = await stat(file)
  const archive = await fromRandomAccessReaderPromise(new ArchiveReader(file), Math.max(0, size - PACKAGE_HEADER), {
    decodeStrings: false,
    autoClose: false,
  })
  try {
    const entries: Entry[] = []
    let unpacked = 0
    for await (const entry of archive.eachEntry()) {
      entries.push(entry)
      unpacked += entry.uncompressedSize
    }
    // None becomes larger than it says: reading it ends with an error.
    if (unpacked > Math.max(SMALL, size * MOST_TIMES)) throw new Error('The package unpacks to far too much')
    await mkdir(folder, { recursive: true })
    for (const entry of entries) {
      const name = nameOf(entry)
      const target = join(folder, name)
      await mkdir(name.endsWith('/') ? target : dirname(target), { recursive: true })
      if (!name.endsWith('/')) await pipeline(await archive.openReadStreamPromise(entry), createWriteStream(target))
    }
  } finally {
    archive.close()
  }
}

/** Unpacks a package, unless that was done since it last changed, and tells the folder. */
export async function unzip(file: string, paths: Pick<Paths, 'vmd' | 'v3d'>): Promise<string> {
  const folder = packageFolder(file, paths)
  const [source, unpacked] = await Promise.all([stat(file), stat(folder).catch(() => undefined)])
  // The time at which the file came to be what it is, also when it was copied here with an old date.
  if (unpacked && unpacked.mtimeMs > source.ctimeMs) return folder
  // Beside the folder, so that a crash leaves no half of one.
  const next = `${folder}.${randomUUID()}`
  try {
    await extractZipFile(file, next)
    await rm(folder, { recursive: true, force: true })
    await rename(next, folder)
    return folder
  } catch (error) {
    console.error(error)
    console.log(`删除 ${next}`)
    await rm(next, { recursive: true, force: true })
    throw error
  }
}
