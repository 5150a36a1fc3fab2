import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { build } from 'vite'

declare module 'vitest' {
  interface ProvidedContext {
    pagesDir: string
  }
}

/** Builds the pages once for all browser tests. PAGES_DIR names a finished build instead. */
export default async function setup({ provide }: TestProject) {
  const given = process.env.PAGES_DIR
  if (given) {
    provide('pagesDir', given)
    return
  }
  const outDir = mkdtempSync(join(tmpdir(), 'velmora-pages-'))
  // Under "test" the widget kit gives all its elements one identifier.
  const define = { 'process.env.NODE_ENV': JSON.stringify('development') }
  await build({ logLevel: 'error', define, build: { outDir, emptyOutDir: true, minify: false } })
  provide('pagesDir', outDir)
  return () => rmSync(outDir, { recursive: true, force: true })
}
