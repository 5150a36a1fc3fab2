/*
 * Builds real archives on disk, unpacks them through unzip and checks the resulting folders, with
 * the folder listing, size sum and byte formatting tested alongside. Each test gets a temporary
 * root of its own, which is removed afterwards, so no folder left by one test can pass for an
 * earlier unpacking in another.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { calculateFolderSize, listFoldersByRegex } from './folders.ts'
import { formatBytes } from './formatBytes.ts'
import { unzip } from './unzip.ts'

let root: string
let paths: { vmd: string; v3d: string }
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'velmora-packages-'))
  paths = { vmd: join(root, 'vmd'), v3d: join(root, 'v3d') }
})
afterEach(() => rmSync(root, { recursive: true, force: true }))

/** A file with a header of 32 bytes before its archive. */
function packageAt(name: string, files: Record<string, string>): string {
  const archive = zipSync(Object.fromEntries(Object.entries(files).map(([path, text]) => [path, strToU8(text)])))
  const file = join(root, name)
  mkdirSync(join(file, '..'), { recursive: true })
  writeFileSync(file, Buffer.concat([Buffer.alloc(32, 'x'), archive]))
  return file
}

test('a package is unpacked once, and again when it has changed', async () => {
  const file = packageAt('Brücke.V3D', { 'info.json': 'one', 'teile/图.bin': 'two' })
  const folder = await unzip(file, paths)
  expect(folder.startsWith(paths.v3d)).toBe(true)
  expect(readFileSync(join(folder, 'teile/图.bin'), 'utf8')).toBe('two')
  // Three bytes of "one" and three of "two": files in subfolders count, the directories themselves
  // do not.
  expect(await calculateFolderSize(folder)).toBe(6)

  // No archive holds this file, so it stays while the folder is reused and vanishes once the
  // folder is replaced.
  writeFileSync(join(folder, 'mark'), '')
  expect(await unzip(file, paths)).toBe(folder)
  expect(readdirSync(folder)).toContain('mark')

  // Also when the new file bears an old date.
  await vi.waitFor(() => {
    // Setting old times still moves ctime to the present, and unzip compares ctime. It is repeated
    // because the clock may not yet have passed the folder's mtime.
    utimesSync(file, 1, 1)
    expect(statSync(file).ctimeMs).toBeGreaterThan(statSync(folder).mtimeMs)
  })
  await unzip(file, paths)
  expect(readdirSync(folder)).not.toContain('mark')
})

test('packages of one name have folders of their own', async () => {
  const folders = [
    await unzip(packageAt('a/Plan.vmd', { x: 'a' }), paths),
    await unzip(packageAt('b/Plan.vmd', { x: 'b' }), paths),
  ]
  expect(folders.map((folder) => readFileSync(join(folder, 'x'), 'utf8'))).toEqual(['a', 'b'])
  // Sorted on both sides, since the hash of the path decides the order of the names.
  expect((await listFoldersByRegex(paths.vmd, /^Plan/)).sort()).toEqual(folders.sort())
})

// The cases fail at different stages: at the second name, when "first" is already written; at the
// sum of sizes, as 80 MiB exceeds the 64 MiB allowed; and on opening, as 20 of the 22 bytes of the
// end record are gone.
test.each<{ of: string; files: Record<string, string>; cut?: number }>([
  { of: 'leads out of its folder', files: { first: 'x', '../../out': 'x' } },
  { of: 'unpacks to far too much', files: { first: 'x'.repeat(80 * 1024 * 1024) } },
  { of: 'is cut off', files: { first: 'x' }, cut: 20 },
])('a package that $of leaves nothing behind', async ({ files, cut = 0 }) => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'log').mockReturnValue()
  const file = packageAt('Bad.vmd', files)
  if (cut) writeFileSync(file, readFileSync(file).subarray(0, -cut))
  await expect(unzip(file, paths)).rejects.toThrow()
  // Seen from a folder under vmd, "../../out" would land in root itself, so all of root is
  // searched. "Bad-" finds unpacked folders but not Bad.vmd.
  expect(readdirSync(root, { recursive: true }).filter((name) => /out|first|Bad-/.test(String(name)))).toEqual([])
})

// 1536 bytes are 1.5 K and come out as 2 K; a new unit begins at exactly 1024.
test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1 K'],
  [1536, '2 K'],
  [1024 ** 3, '1 G'],
])('%i bytes are %s', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text)
})
