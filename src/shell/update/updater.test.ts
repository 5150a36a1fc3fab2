/*
 * Runs the updater against a local HTTP server that answers `/new` with a signed offer and any
 * other path with the installer. The installer is a shell script that touches a file, so a test
 * can see whether it really ran. The first test takes one check through each outcome; the second
 * lets a later download break off after one that succeeded. Each test has its own folder and
 * server and removes both at the end.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { signedText, Updater } from './updater.ts'

const maker = generateKeyPairSync('ed25519')
/**
 * A valid key pair the updater isn't given, so its signatures are well formed but don't match
 * `updateKey`.
 */
const stranger = generateKeyPairSync('ed25519')

/** Leaves a file behind when it runs. */
const installerFor = (mark: string) => `#!/bin/sh\ntouch "${mark}"\n`

// `version` is what gets signed, `shown` what the offer claims. The default 1.10.0 counts as newer
// than 1.2.0 because parts are compared as numbers, 10 against 2; as text it would be older.
test.each([
  { of: 'of its maker runs', ends: 'update-ready' },
  { of: 'signed by somebody else does not run', signer: stranger, ends: 'update-failed' },
  { of: 'that is not what was signed does not run', sent: '#!/bin/sh\nexit 1\n', ends: 'update-failed' },
  { of: 'under a higher version than was signed does not run', shown: '9.0.0', ends: 'update-failed' },
  { of: 'that is no newer is not fetched', version: '1.2.0', ends: 'no-update' },
])('an update $of', async ({ signer = maker, sent, version = '1.10.0', shown = version, ends }) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const folder = mkdtempSync(join(tmpdir(), 'velmora-update-'))
  const mark = join(folder, 'ran')
  const installer = installerFor(mark)
  const sha256 = createHash('sha256').update(installer).digest('hex')
  const signature = sign(null, signedText({ version, sha256 }), signer.privateKey).toString('base64')
  const server = createServer(({ url }, reply) =>
    reply.end(
      url === '/new' ? JSON.stringify({ version: shown, url: 'setup.sh', sha256, signature }) : (sent ?? installer),
    ),
  ).listen(0, '127.0.0.1')
  await once(server, 'listening')
  try {
    const messages: string[] = []
    const updater = new Updater(
      {
        updateAddress: `http://127.0.0.1:${(server.address() as AddressInfo).port}/new`,
        updateKey: maker.publicKey.export({ type: 'spki', format: 'pem' }).toString(),
        folder: join(folder, 'update'),
        version: '1.2.0',
      },
      (_, message) => messages.push(message),
    )
    await updater.check()
    expect(messages.at(-1)).toBe(ends)
    const isReady = ends === 'update-ready'
    expect(updater.install()).toBe(isReady)
    // The installer runs detached, so its mark is waited for. After a refused offer the update
    // folder may not exist at all, while a wrong hash leaves it empty.
    if (isReady) await vi.waitFor(() => expect(existsSync(mark)).toBe(true))
    else expect(existsSync(join(folder, 'update')) ? readdirSync(join(folder, 'update')) : []).toEqual([])
  } finally {
    server.close()
    rmSync(folder, { recursive: true, force: true })
  }
})

test('an update that breaks off takes the place of the one before, and is not installed', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const folder = mkdtempSync(join(tmpdir(), 'velmora-update-'))
  const installer = installerFor(join(folder, 'ran'))
  const sha256 = createHash('sha256').update(installer).digest('hex')
  const signature = sign(null, signedText({ version: '2.0.0', sha256 }), maker.privateKey).toString('base64')
  let isWhole = true
  const server = createServer(({ url }, reply) => {
    // The running version stays 1.2.0, so the same offer counts as newer at both checks.
    if (url === '/new') reply.end(JSON.stringify({ version: '2.0.0', url: 'setup.sh', sha256, signature }))
    else if (isWhole) reply.end(installer)
    else reply.writeHead(200, { 'content-length': 1000 }).write(installer, () => reply.destroy())
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const updater = new Updater(
    {
      updateAddress: `http://127.0.0.1:${(server.address() as AddressInfo).port}/new`,
      updateKey: maker.publicKey.export({ type: 'spki', format: 'pem' }).toString(),
      folder: join(folder, 'update'),
      version: '1.2.0',
    },
    () => undefined,
  )
  try {
    await updater.check()
    isWhole = false
    await updater.check()
    // The first check had left an installer ready. The second forgets and deletes it before
    // downloading, then removes its own partial file, so nothing remains to install.
    expect([updater.install(), readdirSync(join(folder, 'update'))]).toEqual([false, []])
  } finally {
    server.close()
    rmSync(folder, { recursive: true, force: true })
  }
})
