import { existsSync, readdirSync } from 'node:fs'
import { cp, mkdir, open, rename, rm, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { DATABASE, damageOf, mustHoldData, openFile } from './db.ts'

async function sync(file: string): Promise<void> {
  const handle = await open(file, 'r+')
  await handle.sync().finally(() => handle.close())
}

/** Copies a data folder into a new one, as it is at this moment, while people go on drawing. */
export async function backUp(dataDir: string, folder: string): Promise<void> {
  mustHoldData(dataDir)
  if (existsSync(folder) && readdirSync(folder).length)
    throw new Error(`${folder} holds something already. Name a new folder for each copy`)
  const file = join(dataDir, DATABASE)
  const copy = join(folder, DATABASE)
  try {
    await mkdir(folder, { recursive: true })
    // Until everything is there nobody can take it for a copy.
    const part = `${copy}.part`
    const db = openFile(file, { readonly: true })
    try {
      db.prepare('VACUUM INTO ?').run(part)
    } finally {
      db.close()
    }
    await sync(part)
    // Files are never changed, and what the database names was there before it.
    const files = join(dataDir, 'files')
    if (existsSync(files)) await cp(files, join(folder, 'files'), { recursive: true, preserveTimestamps: true })
    // Whoever puts the copy over other data has none of their last changes played onto it.
    await writeFile(`${copy}-wal`, '')
    await rename(part, copy)
  } catch (error) {
    await rm(folder, { recursive: true, force: true })
    throw damageOf(error, file, resolve(folder))
  }
}
