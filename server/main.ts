/*
 * Runs the server or one of its commands, chosen by the words on the command line and set up by
 * environment variables. Without words it starts the server, which a signal closes again; with
 * them it changes an account or makes a backup. What these throw ends in the one catch at the
 * bottom, which prints a message and sets exit code 1, while words that fit no command show the
 * usage and set 2.
 */
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { text } from 'node:stream/consumers'
import { createSecureContext } from 'node:tls'
import { fileURLToPath } from 'node:url'
import { createServer, type ServerOptions } from './app.ts'
import { backUp } from './backup.ts'
import { mustHoldData, waitLong } from './db.ts'
import { allSamples } from './gathered.ts'
import { drawSamplesFor } from './sample/sample.ts'
import { openServices } from './services.ts'

const { PORT, DATA_DIR = 'data', HOST, OWNER, OWNER_TOKEN, CHECK_SERVICE, CHECK_AUTHORIZATION } = process.env
const { CERTIFICATE, CERTIFICATE_KEY, PROXY } = process.env

const usage = `node main.js                      starts the drawing server
node main.js user add NAME        adds an account; its password is read from standard input
node main.js user password NAME   sets a new password in the same way
node main.js backup FOLDER        copies all drawings into a new folder, also while people draw`

function readCertificate(): ServerOptions['certificate'] {
  if (!CERTIFICATE && !CERTIFICATE_KEY) return undefined
  // One without the other stops the start, so that the server doesn't quietly run without its
  // certificate.
  if (!CERTIFICATE || !CERTIFICATE_KEY) throw new Error('CERTIFICATE and CERTIFICATE_KEY belong together')
  const certificate = { cert: readFileSync(CERTIFICATE), key: readFileSync(CERTIFICATE_KEY) }
  // The context is thrown away. Building it here shows whether certificate and key can be used
  // together, while the names of both files are at hand for the message.
  try {
    createSecureContext(certificate)
  } catch (error) {
    throw new Error(
      `${CERTIFICATE} and ${CERTIFICATE_KEY} are no certificate and its key (${(error as Error).message})`,
    )
  }
  return certificate
}

async function start(): Promise<void> {
  // The pages are built beside the server.
  const pagesDir = join(dirname(fileURLToPath(import.meta.url)), '../pages')
  const server = await createServer({
    dataDir: DATA_DIR,
    port: Number(PORT || 5180),
    host: HOST,
    certificate: readCertificate(),
    proxy: PROXY,
    owner: OWNER,
    ownerToken: OWNER_TOKEN,
    checkService:
      CHECK_SERVICE && CHECK_AUTHORIZATION ? { address: CHECK_SERVICE, authorization: CHECK_AUTHORIZATION } : undefined,
    pagesDir: existsSync(pagesDir) ? pagesDir : undefined,
  })
  // Somebody who starts the server by hand needs a way in; a log file shall not hold one.
  console.log(`Velmora CAD: ${process.stdout.isTTY && !OWNER_TOKEN ? server.ownerSignInUrl() : server.url}`)
  // A terminal sends its signal to the server and to who has started it, so it may come twice.
  let closing: Promise<void> | undefined
  const end = () => {
    // The first signal starts the closing, and a second one waits for the same promise. The
    // process leaves with 0 even if closing fails.
    closing ??= server.close()
    void closing.finally(() => process.exit(0))
  }
  process.on('SIGINT', end).on('SIGTERM', end)
}

async function changeAccount(action: string, name: string): Promise<void> {
  mustHoldData(DATA_DIR)
  const services = openServices(DATA_DIR, OWNER)
  waitLong(services.db)
  try {
    if (process.stdin.isTTY) console.log('Password, then Enter and Ctrl+D:')
    // Only the last line break is cut off, so spaces at either end belong to the password.
    const password = (await text(process.stdin)).replace(/\r?\n$/, '')
    if (action === 'add') {
      // From here on the account exists: samples that can't be drawn only give a warning, and the
      // command still succeeds.
      const colleague = await services.accounts.add(name, password)
      await drawSamplesFor(colleague, services, allSamples).catch((error) =>
        console.warn('The account has no samples', error),
      )
    } else await services.accounts.setPassword(name, password)
  } finally {
    services.close()
  }
}

const [topic, action, name] = process.argv.slice(2)
try {
  if (!topic) await start()
  else if (topic === 'user' && name && (action === 'add' || action === 'password')) await changeAccount(action, name)
  else if (topic === 'backup' && action && !name) await backUp(DATA_DIR, action)
  else {
    // Also reached when NAME is missing or when backup is followed by more than its folder.
    console.error(usage)
    process.exitCode = 2
  }
} catch (error) {
  const { code, message } = error as NodeJS.ErrnoException
  console.error(
    code === 'EADDRINUSE' ? 'The port is taken, perhaps by Velmora CAD itself; PORT chooses another' : message,
  )
  process.exitCode = 1
}
