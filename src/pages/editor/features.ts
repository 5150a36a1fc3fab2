/*
 * Gathers the `feature.ts` files of the listed folders into the registries, with plugin commands
 * routed through `LaterClasses`.
 */
import type { ObjectClassManager } from '#common/program/classManager.ts'
import { createRegistries, type Feature, placeFeatures, type Registries } from '#common/feature.ts'
import { LaterClasses } from './laterClasses.ts'

/** Everything that the program can do, in the order of its folders. Nobody keeps a list. */
export function gatherFeatures(classes: ObjectClassManager): { registries: Registries; later: LaterClasses } {
  // Vite resolves these patterns at build time, so they must stay literals.
  const features = placeFeatures(
    import.meta.glob<{ default: Feature }>(
      ['../../common/words/feature.ts', '../../{database,editor,commands,ui,plugins,pages/editor}/**/feature.ts'],
      { eager: true },
    ),
  )
  const later = new LaterClasses(
    classes,
    features,
    import.meta.glob('../../plugins/{*,*/shared}/names.ts', { eager: true }),
  )
  classes.fetch = later.fetch
  // Copies the plugin features instead of changing them, as `later` was given the same `features`
  // with their original commands. The rest pass through as they are.
  const waiting = features.map((one) =>
    one.folder?.startsWith('plugins/')
      ? { ...one, commands: one.commands?.map((entry) => later.awaitedBy(entry)) }
      : one,
  )
  const report = import.meta.env.DEV ? (clash: string) => console.error(clash) : undefined
  return { registries: createRegistries(waiting, report), later }
}
