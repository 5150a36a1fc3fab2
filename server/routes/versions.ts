/*
 * Keeps versions of drawings: each is a full copy in a holder of its own, plus a row in `version`
 * that lists it. A copy is made first and listed last, so one without a row is unfinished and gets
 * discarded, at once on failure or at the next start. Restoring goes through `backUp`, which lists
 * an automatic copy of the present state along with the change. A version can also be saved as a
 * separate drawing.
 */
import { AUTOMATIC_BACKUP, versionEndpoints, type VersionRecord } from '#common/protocol/versions.ts'
import type { User } from '../accounts.ts'
import { mustHaveRoom } from '../db.ts'
import type { Holder } from '../drawings.ts'
import type { Slices } from '../largeSteps.ts'
import { References } from '../references.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { Versions } from '../versions.ts'

const MAX_NAME = 200
const MAX_DESCRIPTION = 2000
/** How often a drawing may change while its backup is made. */
const TRIES = 3

interface Row {
  id: string
  name: string | null
  description: string
  type: string
  /**
   * Rises within one source even if the clock goes back: with the latest at 1500 and a clock at
   * 1000, the next gets 1501.
   */
  created: number
  creator: string
}

function nameOf(given: unknown): string {
  // Anything but text counts as empty and is refused, and the limit applies to the trimmed name.
  const name = typeof given === 'string' ? given.trim() : ''
  if (!name || name.length > MAX_NAME) throw new Refusal('BAD_NAME', { most: MAX_NAME })
  return name
}

export default routes({
  endpoints: versionEndpoints,
  steps: {
    'versions/1': `
    CREATE TABLE version (
      holder INTEGER PRIMARY KEY REFERENCES holder,
      source INTEGER NOT NULL REFERENCES holder,
      -- Those that the server made by itself have none.
      name TEXT,
      description TEXT NOT NULL,
      type TEXT NOT NULL,
      author INTEGER NOT NULL REFERENCES user,
      created INTEGER NOT NULL,
      UNIQUE (source, name)
    );`,
  },
  handlers: ({ db, drawings, coedit }) => {
    const versions = new Versions(db, drawings)
    const references = new References(db, drawings)
    // What the last server didn't finish to copy or to delete belongs to nothing.
    const unfinished = db.prepare<[], Holder>(
      `SELECT key, id FROM holder WHERE (kind = 'version' AND key NOT IN (SELECT holder FROM version))
         OR (kind = 'deleted' AND EXISTS (SELECT 1 FROM object WHERE holder = holder.key))`,
    )
    // Not awaited, so the handlers are ready without it; a failure is only logged, and the next
    // start finds the remainder again.
    for (const copy of unfinished.all()) versions.discard(copy).catch((error) => console.warn(error))

    // Versions without a name are left out unless `all` is 1. The holder's key settles equal
    // times.
    const rows = db.prepare<{ source: number; all: number }, Row>(
      `SELECT h.id, v.name, v.description, v.type, v.created, user.display_name AS creator
       FROM version v JOIN holder h ON h.key = v.holder JOIN user ON user.key = v.author
       WHERE v.source = :source AND (:all OR v.name IS NOT NULL) ORDER BY v.created DESC, v.holder DESC`,
    )
    // Whoever looks for the latest compares their times, and the clock may have been set back.
    const put = db.prepare<[number, number, string | null, string, string, number, number, number]>(
      `INSERT INTO version (holder, source, name, description, type, author, created) VALUES (?, ?, ?, ?, ?, ?,
         max(?, (SELECT coalesce(max(created) + 1, 0) FROM version WHERE source = ?)))`,
    )
    const isTaken = db.prepare<[number, string]>('SELECT 1 FROM version WHERE source = ? AND name = ?')
    // Looks at all listed drawings that the user owns, whatever project they are in.
    const hasDrawing = db.prepare<[number, string]>(
      `SELECT 1 FROM holder h JOIN listed ON listed.holder = h.key WHERE owner = ? AND kind = 'drawing' AND name = ?`,
    )
    // Leaves `name` out for automatic versions instead of sending null. The id goes out twice
    // because a version is itself a holder that can be opened.
    const recordOf = ({ id, name, created, ...row }: Row): VersionRecord => ({
      ...row,
      id,
      versionDrawingId: id,
      createdAt: created,
      ...(name !== null && { name }),
    })

    // An id alone isn't enough: the version must belong to this very drawing, otherwise it counts
    // as not found.
    const versionOf = (drawing: Holder, id: string): Holder => {
      const version = drawings.find(id)
      if (version?.kind !== 'version' || version.versionOf !== drawing.key) throw new Refusal('NOT_FOUND')
      return version
    }
    const checkName = (drawing: Holder, name: string) => {
      if (isTaken.get(drawing.key, name)) throw new Refusal('NAME_TAKEN', { name })
    }
    /** Lists a copy. Two made at once stand in the order in which they are finished. */
    const list = (user: User, drawing: Holder, copy: Holder, name: string | null, description: string, type: string) =>
      put.run(copy.key, drawing.key, name, description, type, user.key, Date.now(), drawing.key)

    /**
     * A copy of the drawing as it is at the end of it, and what is done with both before anybody changes more. What
     * `prepare` finds out is as old as the copy.
     */
    const backUp = async <T>(
      user: User,
      drawing: Holder,
      prepare: () => Promise<T>,
      then: (prepared: T) => Slices<void>,
    ) => {
      // Each try starts from a fresh copy. If the copy was taken at revision 12 and the drawing is
      // at 13 when the write begins, that copy is discarded; after three such tries the user gets
      // BUSY.
      for (let i = 0; i < TRIES; i++) {
        const { copy, revision } = await versions.copy(user, drawing)
        function* changeOnce(prepared: T): Slices<boolean> {
          // Compared inside the write, before anything is changed, so that the backup holds
          // exactly the state that `then` replaces.
          if (drawings.open(user, drawing.id, 'edit').revision !== revision) return false
          yield* then(prepared)
          // Comes last: the backup is listed only when the change has run to its end.
          list(user, drawing, copy, null, '', AUTOMATIC_BACKUP)
          return true
        }
        let isDone = false
        try {
          const prepared = await prepare()
          isDone = await drawings.largeSteps.write([drawing], user.id, async () => changeOnce(prepared))
        } finally {
          // Runs for a changed revision as well as for an error, which then goes on to the caller.
          // Without it the unlisted copy would stay until the next start.
          if (!isDone) await versions.discard(copy)
        }
        if (isDone) return
      }
      throw new Refusal('BUSY')
    }

    return {
      versions: ({ drawing, query }) =>
        rows.all({ source: references.sourceOf(drawing).key, all: query.all === 'true' ? 1 : 0 }).map(recordOf),

      createVersion: async ({ user, drawing, body, header }) => {
        // Also catches a missing body, so it has to stand before `body` is taken apart.
        const name = nameOf(body?.name)
        const { description = '' } = body
        mustHaveRoom(db, 'version WHERE source = ?', drawing.key)
        mustBe(typeof description === 'string' && description.length <= MAX_DESCRIPTION, 'description')
        // Checked before the copy to spare the work, and again after it because another request
        // may have taken the name meanwhile.
        checkName(drawing, name)
        const { copy } = await versions.copy(user, drawing)
        try {
          // That took a while.
          drawings.open(user, drawing.id, 'edit')
          checkName(drawing, name)
          list(user, drawing, copy, name, description, '')
        } catch (error) {
          await versions.discard(copy)
          throw error
        }
        await references.announce(coedit, user, drawing, header('session-id'))
        // Reads the row back for the creator's display name and the time that was really stored.
        // It is found among the named ones, since `nameOf` allows no empty name.
        return recordOf(rows.all({ source: drawing.key, all: 0 }).find(({ id }) => id === copy.id) as Row)
      },

      deleteVersion: async ({ drawing, path }) => {
        const version = versionOf(drawing, path.version)
        // The row goes first, so the version is no longer listed while its content is discarded.
        // If that breaks off, the query for unfinished copies finds it at the next start.
        db.prepare('DELETE FROM version WHERE holder = ?').run(version.key)
        await versions.discard(version)
        return { result: true }
      },

      restoreVersion: async ({ user, drawing, path, body }) => {
        const version = versionOf(drawing, path.version)
        await backUp(
          user,
          drawing,
          () => versions.differences(drawing, version),
          (differences) => {
            // `drawing` is as old as the request, so the present holder is looked up again. The
            // same goes for the version, which may have been deleted meanwhile.
            const present = drawings.find(drawing.id) as Holder
            return versions.restore(present, versionOf(drawing, path.version), differences)
          },
        )
        // Sent after the write has finished, with the revision read afresh. The content is empty:
        // the notice says that a restore took place, not what changed.
        coedit.handOn(
          {
            notice: true,
            drawingId: drawing.id,
            revision: (drawings.find(drawing.id) as Holder).revision,
            operator: user.displayName,
            username: user.account,
            sessionId: asText(body?.sessionId ?? ''),
            commandName: 'restoreVersion',
            content: [],
          },
          user,
        )
        return { result: true }
      },

      saveAsVersion: async ({ user, drawing, path, body }) => {
        const name = nameOf(body?.name)
        // Looks among the versions of what `sourceOf` gives, as the list does, whereas deleting
        // and restoring take the drawing itself.
        const version = versionOf(references.sourceOf(drawing), path.version)
        // A chosen project must be the user's own; without one the drawing goes to the home
        // project.
        const project = body.targetId
          ? drawings.open(user, asText(body.targetId), 'own', 'project')
          : drawings.homeProject(user)
        const { id } = await versions.copyAsDrawing(user, version, project, name, () => {
          drawings.open(user, version.id, 'read')
          if (hasDrawing.get(user.key, name)) throw new Refusal('NAME_TAKEN', { name })
        })
        return { id }
      },
    }
  },
})
