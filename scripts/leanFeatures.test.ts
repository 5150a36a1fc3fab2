import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { leanFeatures } from './leanFeatures.ts'

const texts = (text: string) => `{ en: '${text}', cn: '${text}中', tw: '${text}繁', ru: '${text}р' }`
const file = `import { feature } from '#common/feature.ts'
import { DbWall, THICKNESS } from './wall.ts'
import { DbDoor } from './door.ts'

export default feature({
  customClasses: [DbWall, DbDoor],
  settings: { thickness: THICKNESS },
  messages: {
    'kind.wall': ${texts('Wall')},
    'kind.opening': ${texts("Don\\'t")},
    'kind.other': { ...words },
  },
})
`

async function lean(code: string): Promise<string> {
  const transform = leanFeatures().plugin.transform as (
    code: string,
    id: string,
  ) => Promise<{ code: string } | undefined>
  const context = { resolve: async (id: string) => ({ id }) }
  return (await transform.call(context as never, code, '/src/plugins/arch/walls/feature.ts'))?.code ?? code
}

test('classes are fetched and only English texts stay; what else a file gives is still there', async () => {
  const code = await lean(file)
  expect(code).toContain("import { THICKNESS } from './wall.ts'")
  expect(code).not.toContain('import { DbDoor }')
  expect(code).toContain("laterClasses: () => import('velmora-classes:arch').then((m) => [m.c0, m.c1])")
  expect(code).toContain(`'kind.wall': { en: "Wall" },`)
  expect(code).toContain(`'kind.opening': { en: "Don't" },`)
  expect(code).toContain('{ ...words }')
  expect(code).not.toMatch(/[中繁р]/)
})

test('a class that is used at once comes at once', async () => {
  const code = await lean(file.replace('thickness: THICKNESS', 'thickness: THICKNESS, of: DbWall'))
  expect(code).toContain('customClasses: [DbWall, DbDoor]')
  expect(code).toContain("import { DbDoor } from './door.ts'")
})

test('the classes of a discipline are one file, in which each feature finds its own', async () => {
  const { buildStart, load, transform } = leanFeatures().plugin as unknown as Record<
    string,
    (...input: string[]) => any
  >
  buildStart()
  const exported: string = load('velmora-classes:arch')
  const id = join(import.meta.dirname, '../src/plugins/arch/objects/elevator/feature.ts')
  const context = { resolve: async (file: string) => ({ id: file }) }
  const { code } = await transform.call(context as never, readFileSync(id, 'utf8'), id)
  const [, name] = /\[m\.(c\d+)\]/.exec(code) ?? []
  expect(exported).toMatch(new RegExp(`export \\{ DbElevator as ${name} \\} from .*elevator`))
})
