import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'
import { expect, test } from 'vitest'
import { forOthers, layers, withoutPackages } from './layers.ts'

const root = join(import.meta.dirname, '..')
const aliases: Record<string, string> = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).imports

const isIn = (path: string, folder: string) => path === folder || path.startsWith(`${folder}/`)

function reachOf(layer: string): string[] {
  return [layer, ...(layers[layer] ?? []).flatMap(reachOf)]
}

/** Any text that names a file counts, so it doesn't matter how it is imported. */
const references = /(['"`])((?:#\w+|\.\.?)\/[^'"`\n]*)\1/g
const packages = /\b(?:from|import|require)\s*\(?\s*(['"])((?:@[\w-]+\/)?[\w-]+)[^'"\n]*\1/g

const resolve = (file: string, specifier: string) => {
  const alias = Object.keys(aliases).find((name) => specifier.startsWith(name.slice(0, -1)))
  return alias
    ? posix.join(aliases[alias].slice(0, -1), specifier.slice(alias.length - 1))
    : posix.join(posix.dirname(file), specifier)
}

/** What a file imports against the table, each with its line. */
function forbiddenImports(file: string, text: string): string[] {
  const layer = Object.keys(layers)
    .filter((folder) => isIn(file, folder))
    .sort((a, b) => b.length - a.length)[0]
  if (!layer) return [`${file}: its folder has no row in scripts/layers.ts`]
  const reach = reachOf(layer)
  const refused = Object.keys(withoutPackages).flatMap((folder) => (isIn(file, folder) ? withoutPackages[folder] : []))
  return [
    ...[...text.matchAll(references)].filter(([, , name]) => {
      const target = resolve(file, name)
      const isOutside = isIn(target, forOthers) && !isIn(file, forOthers)
      return (
        isOutside ||
        (/^(src|server|tests|bench|scripts)\//.test(target) && !reach.some((folder) => isIn(target, folder)))
      )
    }),
    ...[...text.matchAll(packages)].filter(([, , name]) => refused.includes(name)),
  ].map(({ 2: name, index }) => `${file}:${text.slice(0, index).split('\n').length} ${layer} may not import ${name}`)
}

test.each([
  { file: 'src/common/x.ts', code: "import { add } from '#geometry/base/points.ts'" },
  { file: 'src/geometry/x.ts', code: "import type { DbLine } from '../database/entities/line/line.ts'" },
  { file: 'src/database/core/x.ts', code: "import '#database/commit/requestTransaction.ts'" },
  { file: 'src/database/core/objects/x.ts', code: "export * from '../../entities/line/line.ts'" },
  { file: 'src/commands/x.ts', code: "const panel = () => import('../ui/kit/context.ts')" },
  { file: 'src/plugins/shared/x.ts', code: "export { Wall } from '../arch/wall.ts'" },
  { file: 'src/plugins/arch/x.ts', code: "import { Pipe } from '#plugins/wsd/pipe.ts'" },
  { file: 'src/plugins/hvac/x.ts', code: "type Pipe = import('../wsd/pipe.ts').Pipe" },
  { file: 'src/pages/editor/x.ts', code: "import { offset } from '../../forPlugins/geometry/offsetSteps.ts'" },
  { file: 'src/viewer3d/tools/x.ts', code: "import { DbDrawing } from '#database/core/drawing/drawing.ts'" },
  { file: 'src/viewer3d/brep/x.ts', code: "import { useState } from 'react'" },
  { file: 'src/pages/editor/x.ts', code: 'const server = await import(`#server/app.ts`)' },
  { file: 'src/editor/x.ts', code: "new Worker(new URL('../ui/worker.ts', import.meta.url))" },
  { file: 'server/x.ts', code: "import {\n  add,\n} from '../src/geometry/base/points.ts'", line: 3 },
])('$file may not say $code', ({ file, code, line = 1 }) => {
  expect(forbiddenImports(file, `${code}\nimport { guid } from '#common/ids.ts'`)).toEqual([
    expect.stringContaining(`${file}:${line} `),
  ])
})

test('every folder imports only what stands below it', () => {
  const files = ['src', 'server'].flatMap((top) =>
    readdirSync(join(root, top), { recursive: true, encoding: 'utf8' })
      .map((file) => posix.join(top, file.replaceAll('\\', '/')))
      .filter((file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file)),
  )
  expect(files.length).toBeGreaterThan(100)
  expect(files.flatMap((file) => forbiddenImports(file, readFileSync(join(root, file), 'utf8')))).toEqual([])
})
