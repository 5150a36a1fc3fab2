import type { Db } from './db.ts'
import type { SystemLibrary } from './library/systemLibrary.ts'

/** Reads the records of symbols, those of the program and those of its users, one after the other as they are sent. */
export function symbolTexts(db: Db, library: SystemLibrary) {
  const stored = db.prepare<[string], string>('SELECT record FROM symbol WHERE id = ?').pluck()
  return function* (ids: Iterable<string>): Generator<string | undefined> {
    for (const id of ids) {
      const ofProgram = library.symbols.get(id)
      yield ofProgram ? JSON.stringify(ofProgram) : stored.get(id)
    }
  }
}
