import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { build, type Plugin } from 'vite'
import { type Program, startProgram } from '#testing/program.ts'
import type {} from './page/benchmark.ts'

/** The program runs bundled, two folders below. */
export const root = resolve(import.meta.dirname, '../..')

/** Puts the measuring parts in front of the pages. */
const withBench: Plugin = {
  name: 'bench',
  transformIndexHtml: {
    order: 'pre',
    handler: (_html, { path }) => {
      const src = path.endsWith('viewer.html') ? '/bench/page/models.ts' : '/bench/page/main.ts'
      return [{ tag: 'script', attrs: { type: 'module', src }, injectTo: 'head' }]
    },
  },
}

/** The program as it is delivered, with the measuring part in front. */
export async function startMeasured(port: number): Promise<Program> {
  const pagesDir = mkdtempSync(join(tmpdir(), 'velmora-bench-'))
  await build({
    root,
    logLevel: 'error',
    plugins: [withBench],
    build: { outDir: pagesDir, emptyOutDir: true },
  })
  const program = await startProgram({
    pagesDir,
    port,
    process: true,
    flags: [
      '--js-flags=--expose-gc',
      '--enable-precise-memory-info',
      // Else a page that the browser got from this program, not from the server, may not speak to the server.
      '--disable-features=LocalNetworkAccessChecks',
    ],
  })
  return {
    ...program,
    async open(...which) {
      const window = await program.open(...which)
      await window.page.waitForFunction(() => 'rows' in globalThis.window.benchmark)
      return window
    },
    async close() {
      await program.close()
      rmSync(pagesDir, { recursive: true, force: true })
    },
  }
}
