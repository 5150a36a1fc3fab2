import { libraries, libraryEndpoints, type Major } from '#common/protocol/library.ts'
import { Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

const majorOf = (library: string): Major => {
  const found = Object.entries(libraries).find(([, { folder }]) => folder === library)
  if (!found) throw new Refusal('NOT_FOUND')
  return found[0] as Major
}

export default routes({
  endpoints: libraryEndpoints,
  handlers: ({ library }) => ({
    libraryFolders: ({ path, query }) => {
      const major = majorOf(path.library)
      return query.isStd === 'true' ? library.foldersIn(major) : []
    },
    foldersInFolder: ({ path }) => library.foldersIn(path.folder),
    symbolsInFolder: ({ path }) => library.symbolsIn(path.folder),
  }),
})
