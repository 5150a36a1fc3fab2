import { execFile } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

const root = join(import.meta.dirname, '..')

interface Recipe {
  /** Where its file would stand. */
  path: string
  code: string
}

/** What a page under `docs/` shows as a file: behind the language its first line names the path. */
const recipes = readdirSync(join(root, 'docs'))
  .filter((name) => name.endsWith('.md'))
  .flatMap((name) => [...readFileSync(join(root, 'docs', name), 'utf8').matchAll(/^```tsx? (\S+)\n(.*?)^```/gms)])
  .map(([, path, code]): Recipe => ({ path, code }))

/** The only recipe that is a line in a file: it stands at the end of the table. */
const TYPES = 'src/common/objectTypes.ts'
const withRow = (row: string) =>
  readFileSync(join(root, TYPES), 'utf8').replace(/^\} as const satisfies/m, (end) => `${row}${end}`)

/** What the compiler says of them, as if they stood in their folders. */
function faultsIn(files: readonly Recipe[]): Promise<string[]> {
  mkdirSync(join(root, 'tests/out'), { recursive: true })
  const folder = mkdtempSync(join(root, 'tests/out/recipes-'))
  for (const { path, code } of files) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), path === TYPES ? withRow(code) : code)
  }
  const paths = Object.fromEntries(
    files.flatMap(({ path }) => {
      const [, layer, rest] = /^src\/(\w+)\/(.*)$/.exec(path) ?? []
      return layer ? [[`#${layer}/${rest}`, [`./${path}`]]] : []
    }),
  )
  const config = {
    extends: '../../../tsconfig.json',
    compilerOptions: { rootDirs: ['.', '../../..'], paths },
    include: ['src', 'server', '../../../src/**/*.d.ts'],
  }
  writeFileSync(join(folder, 'tsconfig.json'), JSON.stringify(config))
  return new Promise((resolve) => {
    execFile(process.execPath, [join(root, 'node_modules/typescript/bin/tsc'), '-p', folder], (_error, said) => {
      rmSync(folder, { recursive: true, force: true })
      // What is wrong elsewhere the check of all types tells.
      resolve(said.split('\n').filter((line) => line.includes('tests/out/recipes-')))
    })
  })
}

test('every recipe compiles where it says that it stands', { timeout: 120_000 }, async () => {
  expect(recipes.length).toBeGreaterThan(8)
  expect(await faultsIn(recipes)).toEqual([])
  const stale = { path: 'src/ui/objectCount/Stale.tsx', code: "import '../kit/DialogFrame.tsx'\n" }
  expect(await faultsIn([stale])).toHaveLength(1)
})
