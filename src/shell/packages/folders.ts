import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'

/** The folders directly below one whose names match. */
export async function listFoldersByRegex(root: string, pattern: RegExp): Promise<string[]> {
  const entries = await readdir(root, { withFileTypes: true }).catch(() => [])
  return entries.filter((entry) => entry.isDirectory() && pattern.test(entry.name)).map(({ name }) => join(root, name))
}

/** The bytes of all files below a folder. */
export async function calculateFolderSize(folder: string): Promise<number> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const sizes = entries.map((entry) => {
    const path = join(folder, entry.name)
    if (entry.isDirectory()) return calculateFolderSize(path)
    return entry.isFile() ? stat(path).then(({ size }) => size) : 0
  })
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
}

/** With everything in it. Links are removed and not followed. */
export const safelyDeleteFolder = (folder: string): Promise<void> => rm(folder, { recursive: true, force: true })
