import { TypeEnum } from '#common/objectTypes.ts'
import type { User } from './accounts.ts'
import type { Coedit } from './coedit.ts'
import type { Db } from './db.ts'
import type { Drawings, Holder } from './drawings.ts'
import { inSlices } from './slices.ts'

/** How one drawing refers to a state of another. */
interface Reference {
  drawingId: string
  /** What it shows: a drawing, or one of its versions. */
  target: string
  count: number
}

/** References that are counted. Whoever draws hundreds of thousands must not hold up those who are asked for them. */
const MOST = 20_000

/** Which drawings refer to which. */
export class References {
  private readonly rows
  private readonly latest

  constructor(
    db: Db,
    private readonly drawings: Drawings,
  ) {
    this.rows = db.prepare<{ source: number }, Reference>(
      // Its own order: elsewhere the database would look through all objects. A sign without a type finds the index.
      `SELECT h.id AS drawingId, target, count(*) AS count FROM (
         SELECT o.rowid AS at, o.holder, state.id AS target
         FROM (SELECT id FROM holder WHERE key = :source UNION ALL SELECT id FROM holder WHERE version_of = :source) state
         CROSS JOIN object o ON o.record ->> 'extractId' = +state.id
         WHERE o.type = 39 AND o.record ->> 'isXref' LIMIT ${MOST})
       JOIN holder h ON h.key = holder AND h.kind = 'drawing'
       GROUP BY drawingId, target ORDER BY min(at)`,
    )
    this.latest = db
      .prepare<[number], string>(
        `SELECT h.id FROM version v JOIN holder h ON h.key = v.holder
         WHERE v.source = ? AND v.name IS NOT NULL ORDER BY v.created DESC, v.holder DESC LIMIT 1`,
      )
      .pluck()
  }

  /** A version belongs to its drawing. */
  sourceOf(drawing: Holder): Holder {
    return drawing.versionOf === null ? drawing : (this.drawings.find(this.drawings.idOf(drawing.versionOf)) as Holder)
  }

  /** Without versions a drawing is its own latest one. */
  latestOf(source: Holder): string {
    return this.latest.get(source.key) ?? source.id
  }

  to(source: Holder): Reference[] {
    return this.rows.all({ source: source.key })
  }

  /** Whoever has a drawing open that shows an older state hears of the latest one. */
  async announce(coedit: Coedit, user: User, source: Holder, sessionId: string): Promise<void> {
    const latestVersionDrawingId = this.latestOf(source)
    const told = new Set<string>()
    await inSlices(this.to(source), ({ drawingId, target: currentVersionDrawingId }) => {
      if (currentVersionDrawingId === latestVersionDrawingId || told.has(drawingId)) return
      const drawing = this.drawings.find(drawingId)
      if (!drawing) return
      told.add(drawingId)
      const payload = JSON.stringify({ latestVersionDrawingId, currentVersionDrawingId })
      coedit.handOn(
        {
          notice: true,
          drawingId,
          revision: drawing.revision,
          operator: user.displayName,
          username: user.account,
          sessionId,
          commandName: 'xref',
          content: [{ action: 'sync:drawing', type: TypeEnum.drawing, payload }],
        },
        user,
      )
    })
  }
}
