import type { FontItem } from '#common/protocol/records.ts'
import type { Services } from '../services.ts'
import { FONT_FOLDER } from '../storage.ts'
import type { Handlers } from './route.ts'

/** Fonts that somebody put into the server's folder; those of the program come with its pages. */
export const fontRoutes = ({ storage }: Services): Handlers<'fonts'> => {
  const fontsIn = async (folder: string): Promise<FontItem[]> =>
    (await storage.list(folder))
      .filter((name) => /\.(ttf|otf|woff)$/i.test(name))
      .map((name) => ({ id: `${folder}/${name}`, name, path: `${folder}/${name}` }))

  return {
    fonts: async ({ user }) => ({
      private: await fontsIn(`${FONT_FOLDER}/${user.id}`),
      company: [],
      system: await fontsIn(FONT_FOLDER),
    }),
  }
}
