import type { Routes } from './route.ts'
import type { SymbolSet } from './library/symbolSet.ts'
import type { Sample } from './sample/sample.ts'

/** What the folders hold, in the order of their names. Nobody keeps a list. */
const all = <T>(modules: Record<string, { default: T }>): readonly T[] =>
  Object.keys(modules)
    .sort()
    .map((path) => modules[path].default)

export const allRoutes = all<Routes>(import.meta.glob(['./routes/*.ts', '!./routes/*.test.ts'], { eager: true }))
export const allSamples = all<Sample>(import.meta.glob('./sample/*/drawing.ts', { eager: true }))
export const allSymbolSets = all<SymbolSet>(
  import.meta.glob(['./library/*.ts', '!./library/{symbolSet,systemLibrary}.ts', '!./library/*.test.ts'], {
    eager: true,
  }),
)
