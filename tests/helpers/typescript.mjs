// Processes of the server run their sources in the tests, and Node.js 20 reads no TypeScript.
import { readFile } from 'node:fs/promises'
import { register } from 'node:module'
import { fileURLToPath } from 'node:url'

// This file is loaded once more for its hooks.
if (!import.meta.url.endsWith('?hooks')) register(`${import.meta.url}?hooks`)

export async function load(url, context, next) {
  if (!url.endsWith('.ts') || !url.startsWith('file:')) return next(url, context)
  const { transformSync } = await import('rolldown/utils')
  const file = fileURLToPath(url)
  const { code } = transformSync(file, await readFile(file, 'utf8'))
  return { format: 'module', source: code, shortCircuit: true }
}
