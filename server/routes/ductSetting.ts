/*
 * Keeps one JSON text per user, replaced as a whole on each save and handed back inside a `data`
 * field.
 */
import { ductSettingEndpoints } from '#common/protocol/ductSetting.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

const MAX_BYTES = 1024 * 1024

function isJson(text: string): boolean {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

export default routes({
  endpoints: ductSettingEndpoints,
  steps: {
    'ductSetting/1': `
    CREATE TABLE duct_setting (
      user INTEGER PRIMARY KEY REFERENCES user,
      text TEXT NOT NULL
    );`,
  },
  handlers: ({ db }) => {
    const find = db.prepare<[number], string>('SELECT text FROM duct_setting WHERE user = ?').pluck()
    const put = db.prepare<[number, string]>('INSERT OR REPLACE INTO duct_setting (user, text) VALUES (?, ?)')

    return {
      ductSetting: ({ user }) => {
        const text = find.get(user.key)
        // The stored text is spliced in unparsed, so {"a":1} becomes the string {"data":{"a":1}}.
        // This is why `setDuctSetting` must refuse anything that is not JSON.
        return { result: text === undefined ? {} : { ductSetting: `{"data":${text}}` } }
      },

      setDuctSetting: ({ user, body }) => {
        const text = body?.ductSetting
        mustBe(typeof text === 'string', 'ductSetting')
        if (!isJson(text)) throw new Refusal('BAD_SETTING')
        // Counted in bytes, not characters: an "é" takes two.
        if (Buffer.byteLength(text) > MAX_BYTES) throw new Refusal('TOO_LARGE')
        put.run(user.key, text)
        return { result: true }
      },
    }
  },
})
