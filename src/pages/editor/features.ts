import { createRegistries, type Feature, placeFeatures, type Registries } from '#common/feature.ts'

/** Everything that the program can do, in the order of its folders. Nobody keeps a list. */
export const gatherFeatures = (): Registries =>
  createRegistries(
    placeFeatures(
      import.meta.glob<{ default: Feature }>(
        ['../../common/words/feature.ts', '../../{database,editor,commands,ui,plugins,pages/editor}/**/feature.ts'],
        { eager: true },
      ),
    ),
  )
