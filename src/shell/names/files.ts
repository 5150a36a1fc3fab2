import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { extname, join, normalize, sep } from 'node:path'
import { isHeavySvg, readSvg } from '#common/svgWeight.ts'

const types: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.wasm': 'application/wasm',
}

/** What a package may show; its other files are only read. */
const pictures: Readonly<Record<string, string>> = {
  '.svg': types['.svg'],
  '.png': types['.png'],
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
}

/** Sends a file of a folder. Packages come from anywhere, so nothing in them runs as a page or a script. */
export async function sendFile(reply: ServerResponse, folder: string, path: string, isData = false): Promise<void> {
  const file = normalize(join(folder, path))
  const found = file.startsWith(folder + sep) ? await stat(file).catch(() => undefined) : undefined
  const type = (isData ? pictures : types)[extname(file).toLowerCase()] ?? 'application/octet-stream'
  const isHeavy = async () => isData && type === types['.svg'] && isHeavySvg(readSvg(await readFile(file)))
  if (!found?.isFile() || (await isHeavy())) {
    reply.writeHead(404).end()
    return
  }
  reply.writeHead(200, {
    'content-type': type,
    'content-length': found.size,
    'x-content-type-options': 'nosniff',
    'cache-control': 'no-cache',
    // A page of a drawing server must not show the program's own pages as if they were its own.
    'content-security-policy': isData ? "sandbox; default-src 'none'" : "frame-ancestors 'self'",
  })
  const content = createReadStream(file).on('error', () => reply.destroy())
  // A page may leave in the midst of it, and the file would stay open.
  reply.on('close', () => content.destroy())
  content.pipe(reply)
}
