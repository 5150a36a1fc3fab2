/**
 * Makes the pictures of the samples in the list of drawings, `public/samples`, as a window makes that of a drawing that
 * is open. To be run when a sample looks different:
 *
 *   node scripts/program.mjs scripts/samplePictures.ts
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { build } from 'vite'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { allSamples } from '#server/gathered.ts'
import { samplePicture } from '#server/sample/sample.ts'
import { startProgram } from '#testing/program.ts'

/** The program runs bundled, two folders below. */
const root = resolve(import.meta.dirname, '../..')
const pagesDir = mkdtempSync(join(tmpdir(), 'velmora-pages-'))
await build({ root, logLevel: 'error', build: { outDir: pagesDir, emptyOutDir: true } })
const program = await startProgram({ pagesDir })
try {
  const { server } = program
  const drawings = async () => (await server.ask(drawingEndpoints.drawings)).body
  for (const { id, name } of await drawings()) {
    const key = allSamples.find((sample) => sample.name === name)?.key
    if (!key) continue
    const window = await program.open(id)
    let path: string | undefined
    while (!path) {
      await wait(500)
      path = (await drawings()).find((one) => one.id === id)?.thumbnailPath
    }
    const picture = await window.page.evaluate(async (address) => {
      const bytes = new Uint8Array(await (await fetch(address)).arrayBuffer())
      return Array.from(bytes)
    }, `/${path}`)
    const file = join(root, 'public', samplePicture(key))
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, Buffer.from(picture))
    console.log(`${samplePicture(key)}: ${Math.ceil(picture.length / 1024)} KB`)
    await window.page.context().close()
  }
} finally {
  await program.close()
  rmSync(pagesDir, { recursive: true, force: true })
}
