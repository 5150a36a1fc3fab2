import { createRegistries, type Feature, type Registries } from '#common/feature.ts'

/** Everything that the program can do, in the order of its folders. Nobody keeps a list. */
export function gatherFeatures(): Registries {
  const modules = import.meta.glob<{ default: Feature }>('../../{database,commands,ui,plugins/shared}/**/feature.ts', {
    eager: true,
  })
  const paths = Object.keys(modules).sort()
  return createRegistries(paths.map((path) => modules[path].default))
}
