/*
 * Stores each account's settings, one text per type, and its toolbars. The texts are not
 * interpreted here: their kind is checked, and for settings their length. Adding a setting also
 * measures the account's total, inside the transaction that writes it. For reading, generators
 * produce the JSON piece by piece and hand it to Written, so the answer is not put together as one
 * string here.
 */
import { guid } from '#common/ids.ts'
import { settingEndpoints, type Toolbars, type UserSetting } from '#common/protocol/settings.ts'
import type { User } from '../accounts.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { inResult, listOf, Written } from '../written.ts'

const MAX_SETTING_LENGTH = 1024 * 1024
const MAX_TYPE_LENGTH = 100
/** Disciplines and kinds of settings; and all of an account's, which are fetched together. */
const MOST_TYPES = 100
const MOST_SIGNS = 8 * 1024 * 1024

function checkInfo(text: unknown): asserts text is string {
  mustBe(typeof text === 'string', 'settingInfo')
  if (text.length > MAX_SETTING_LENGTH) throw new Refusal('TOO_LARGE')
}

export default routes({
  endpoints: settingEndpoints,
  steps: {
    'settings/1': `
    CREATE TABLE user_setting (
      id TEXT PRIMARY KEY,
      user INTEGER NOT NULL REFERENCES user,
      type TEXT NOT NULL,
      info TEXT NOT NULL,
      UNIQUE (user, type)
    ) WITHOUT ROWID;
    CREATE TABLE toolbar (
      user INTEGER PRIMARY KEY REFERENCES user,
      "left" TEXT NOT NULL,
      "right" TEXT NOT NULL,
      top TEXT NOT NULL
    );`,
  },
  handlers: ({ db, checkService }) => {
    const types = db.prepare<[number], string>('SELECT type FROM user_setting WHERE user = ? ORDER BY type').pluck()
    const one = db.prepare<[number, string], UserSetting>(
      'SELECT id, type, info AS settingInfo FROM user_setting WHERE user = ? AND type = ?',
    )
    // The types are read in full first and each setting by itself when it is asked for, so no
    // statement stays open between pieces and the texts are not all loaded at once.
    function* settingsOf({ key }: User) {
      for (const type of types.all(key)) yield JSON.stringify(one.get(key, type))
    }
    const put = db
      .prepare<[string, number, string, string], string>(
        `INSERT INTO user_setting (id, user, type, info) VALUES (?, ?, ?, ?)
         ON CONFLICT (user, type) DO UPDATE SET info = excluded.info RETURNING id`,
      )
      .pluck()
    /** Read by itself such a statement gives its row before it is stored, and nobody hears when that fails. */
    const putSafely = db.transaction((user: number, type: string, info: string) => {
      // For a type that is already there the row keeps its id; the new guid is dropped and the old
      // id comes back.
      const id = put.get(guid(), user, type, info) as string
      // Measured after the write, so a replaced text no longer counts. At 100 types changing one
      // passes, while a 101st throws and the transaction takes the row back.
      const { count, length } = sizeOf.get(user) as { count: number; length: number }
      if (count > MOST_TYPES || length > MOST_SIGNS) throw new Refusal('TOO_LARGE')
      return id
    })
    const sizeOf = db.prepare<[number], { count: number; length: number }>(
      'SELECT count(*) AS count, sum(length(info)) AS length FROM user_setting WHERE user = ?',
    )
    // The user in the condition keeps an account from changing another's row; such an id changes
    // nothing and ends as NOT_FOUND.
    const update = db.prepare<[string, string, number]>('UPDATE user_setting SET info = ? WHERE id = ? AND user = ?')
    // The names left and right are SQL keywords and need the quotes.
    const toolbar = db.prepare<[number], Toolbars>('SELECT "left", "right", top FROM toolbar WHERE user = ?')
    const putToolbar = db.prepare<[number, string, string, string]>(
      'INSERT OR REPLACE INTO toolbar (user, "left", "right", top) VALUES (?, ?, ?, ?)',
    )

    return {
      systemSetting: () => ({ result: { logo: 'default', exports: [], archCheck: checkService !== undefined } }),

      userSettings: ({ user }) => {
        function* texts() {
          yield '{"userSetting":'
          yield* listOf(settingsOf(user))
          yield `,"toolbar":${JSON.stringify(toolbar.get(user.key) ?? {})}}`
        }
        return new Written(inResult(texts()))
      },

      addUserSetting: ({ user, body }) => {
        checkInfo(body?.settingInfo)
        const type = asText(body.type)
        mustBe(type && type.length <= MAX_TYPE_LENGTH, 'type')
        return { result: { id: putSafely(user.key, type, body.settingInfo) } }
      },

      updateUserSetting: ({ user, path, body }) => {
        checkInfo(body?.settingInfo)
        if (!update.run(body.settingInfo, path.id, user.key).changes) throw new Refusal('NOT_FOUND')
        return { result: { id: path.id } }
      },

      setToolbars: ({ user, body }) => {
        // All three sides are needed, because the row is replaced as a whole; an empty text is
        // accepted.
        const texts = [body?.left, body?.right, body?.top]
        mustBe(
          texts.every((text) => typeof text === 'string'),
          'body',
        )
        putToolbar.run(user.key, body.left, body.right, body.top)
        return { result: true }
      },
    }
  },
})
