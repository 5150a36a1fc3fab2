import type { IntlShapeHelper } from '#common/program/messages.ts'

/** Where the build says which file has the texts of a language. English ones are in the program. */
const ELEMENT_ID = 'velmora-texts'

/** Adds the texts of the user's language. Without them the page speaks English. */
export async function fetchTexts(intl: Pick<IntlShapeHelper, 'language' | 'registerIntlMessages'>, page = document) {
  const files = JSON.parse(page.getElementById(ELEMENT_ID)?.textContent || '{}')
  const { language } = intl
  if (!files[language]) return
  try {
    const answer = await fetch(files[language])
    if (!answer.ok) throw new Error(`The server answered ${answer.status}`)
    intl.registerIntlMessages(language, await answer.json())
  } catch (error) {
    console.warn('The texts of this language could not be read', error)
  }
}
