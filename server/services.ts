/*
 * Opens the database in a data folder, prepares it and builds the services around that one
 * connection. `openServices` takes care of failures, `servicesOf` of the order in which the
 * services are made. Whoever gets the result ends it with `close`.
 */
import { mkdirSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import { Accounts } from './accounts.ts'
import { Batches } from './batches.ts'
import { BatchLog, batchLogSteps } from './batchLog.ts'
import { Cards, cardSteps } from './cards.ts'
import { Coedit } from './coedit.ts'
import { DATABASE, damageOf, type Db, openDatabase } from './db.ts'
import { Drawings } from './drawings.ts'
import { allRoutes, allSamples, allSymbolSets } from './gathered.ts'
import { largeStepSteps } from './largeSteps.ts'
import { SystemLibrary } from './library/systemLibrary.ts'
import { mendForStart } from './mending.ts'
import { drawSamples } from './sample/sample.ts'
import { Sessions } from './sessions.ts'
import { Storage } from './storage.ts'

/** An outside service that knows the building code. The value is the whole `Authorization` header. */
export interface CheckService {
  address: string
  authorization: string
}

/** What the routes work with. */
export interface Services {
  db: Db
  accounts: Accounts
  sessions: Sessions
  drawings: Drawings
  cards: Cards
  batches: Batches
  coedit: Coedit
  storage: Storage
  library: SystemLibrary
  checkService?: CheckService
  close(): void
}

/** Opens a data folder; at the first start it gets its owner and something to look at. */
export function openServices(dataDir: string, ownerName = userInfo().username, checkService?: CheckService): Services {
  // With `recursive` an existing folder is no error.
  mkdirSync(dataDir, { recursive: true })
  const db = openDatabase(join(dataDir, DATABASE), [
    cardSteps,
    largeStepSteps,
    batchLogSteps,
    ...allRoutes.map(({ steps = {} }) => steps),
  ])
  // From here on the database is open, so a failure in mending or building has to close it before
  // the error goes on.
  try {
    mendForStart(db)
    return servicesOf(db, dataDir, ownerName, checkService)
  } catch (error) {
    db.close()
    throw damageOf(error, db.name)
  }
}

function servicesOf(db: Db, dataDir: string, ownerName: string, checkService?: CheckService): Services {
  // These are made first because others take them: one instance of each is shared, not a second
  // one made over the same tables.
  const accounts = new Accounts(db)
  const drawings = new Drawings(db)
  const cards = new Cards(db)
  const coedit = new Coedit(accounts, drawings)
  const services: Services = {
    db,
    accounts,
    sessions: new Sessions(accounts),
    drawings,
    cards,
    batches: new Batches(db, drawings, new BatchLog(db)),
    coedit,
    storage: new Storage(join(dataDir, 'files')),
    library: new SystemLibrary(allSymbolSets),
    checkService,
    close() {
      // Before the database, since it works with accounts and drawings that use it.
      coedit.close()
      db.close()
    },
  }
  // Comes after `services` is complete, because the `welcome` functions of the routes receive the
  // whole of it. The samples follow them.
  accounts.ensureOwner(ownerName, (owner) => {
    for (const { welcome } of allRoutes) welcome?.(services, owner)
    drawSamples(drawings, cards, owner, allSamples)
  })
  return services
}
