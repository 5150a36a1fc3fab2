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
  expect(code).toContain("import('./wall.ts').then((m) => m.DbWall), import('./door.ts').then((m) => m.DbDoor)")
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
