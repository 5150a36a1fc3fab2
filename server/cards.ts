import { picturePath } from '#common/protocol/pictures.ts'
import type { DrawingAccess } from '#common/protocol/records.ts'
import type { User } from './accounts.ts'
import { type Db, fieldOf, type Steps } from './db.ts'
import { type Holder, listed } from './drawings.ts'

/** A drawing in the list in which people look for one. */
export interface Card {
  id: string
  name: string
  /** When somebody last changed it. */
  changed: string
  picture?: string
  /** A page that is just being left sends it while the list is on its way. */
  isPictureComing?: boolean
  /** Of whom it is, when it is somebody else's. */
  from?: string
  /** Who else may open it; only its owner is told. */
  members: DrawingAccess['members']
  /** Of a drawing that came with the server: which one. */
  sample?: string
}

/** Steps that pages take by themselves. They make a drawing no newer than its owner left it. */
const ownSteps = "('createStandardStyles', 'buildAnew')"

const firstSamples = ['architecture', 'calculation 1', 'calculation 2, later', 'electrical plan', 'floor plan', 'house']
  .concat('structure', 'ventilation', 'water supply')
  .map((name) => `'Sample ${name}'`)

export const cardSteps: Steps = {
  'cards/1': `
  -- Which of the samples a drawing is. Those of earlier servers have no picture that came with them.
  ALTER TABLE holder ADD COLUMN sample TEXT;
  UPDATE holder SET sample = '' WHERE kind = 'drawing' AND owner = (SELECT min(key) FROM user)
    AND ${fieldOf('record', 'name')} IN (${firstSamples});
  `,
}

/** Milliseconds after a change in which a page may be left with it; later ones have made their picture before. */
const JUST_CHANGED = 30_000

interface Row extends Omit<Card, 'picture' | 'isPictureComing' | 'from' | 'members' | 'sample'> {
  revision: number
  lastUpdate: string
  pictured: number | null
  owner: string
  isOwn: number
  members: string
  sample: string | null
}

export class Cards {
  constructor(private readonly db: Db) {}

  /** The drawings that a user may open, the last changed first. */
  of(user: User): Card[] {
    return this.db
      .prepare<{ user: number }, Row>(
        `SELECT h.id, ${listed('name')}, h.revision, h.last_update AS lastUpdate, h.sample, u.display_name AS owner, h.owner = :user AS isOwn,
           (SELECT revision FROM thumbnail WHERE holder = h.key) AS pictured,
           CASE WHEN EXISTS (
             SELECT 1 FROM batch WHERE holder = h.key AND revision = h.revision AND command IN ${ownSteps}
           ) THEN coalesce((
             SELECT last_update FROM batch WHERE holder = h.key AND command NOT IN ${ownSteps} ORDER BY revision DESC LIMIT 1
           ), h.created) ELSE h.last_update END AS changed,
           (SELECT json_group_array(json_object('account', account, 'right', access)) FROM (
             SELECT account, access FROM member JOIN user ON user.key = member.user WHERE holder = h.key ORDER BY account
           )) AS members
         FROM holder h JOIN user u ON u.key = h.owner
         WHERE kind = 'drawing' AND (
           h.owner = :user OR public OR EXISTS (SELECT 1 FROM member WHERE holder = h.key AND user = :user))
         ORDER BY changed DESC, h.key DESC`,
      )
      .all({ user: user.key })
      .map(({ id, name, changed, revision, lastUpdate, pictured, owner, isOwn, members, sample }) => {
        const isPictureComing = revision !== pictured && Date.now() - Date.parse(lastUpdate) < JUST_CHANGED
        const shown = isPictureComing && sample === null ? revision : pictured
        return {
          id,
          name: String(name ?? ''),
          changed,
          ...(shown === null ? {} : { picture: picturePath(id, shown) }),
          ...(shown !== pictured && { isPictureComing }),
          ...(isOwn ? {} : { from: owner }),
          members: isOwn ? JSON.parse(members) : [],
          ...(sample === null ? {} : { sample }),
        }
      })
  }

  setSample({ key }: Holder, sample: string): void {
    this.db.prepare('UPDATE holder SET sample = ? WHERE key = ?').run(sample, key)
  }
}
