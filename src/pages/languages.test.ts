import { expect, test } from 'vitest'
import { createRegistries, type Feature, placeFeatures } from '#common/feature.ts'
import { allSymbolSets } from '#server/gathered.ts'
import { symbolTexts } from '#testing/symbolTexts.ts'

const chinese = /\p{Script=Han}/u
const modules = import.meta.glob<{ default: Feature }>(['../**/feature.ts', '!../viewer3d/**'], { eager: true })
const { messages } = createRegistries(placeFeatures(modules))
const isKnown = (name: string) => `name.${name}` in messages

test('all that comes with the program has a name in each language', () => {
  const missing = new Set<string>()
  for (const { folders } of allSymbolSets)
    for (const [path, symbols] of Object.entries(folders))
      for (const name of [...path.split('/'), ...symbols.flatMap(symbolTexts)])
        if (chinese.test(name) && !isKnown(name)) missing.add(name)
  expect([...missing]).toEqual([])
})
