import { spawn } from 'node:child_process'
import { text } from 'node:stream/consumers'

export interface Credentials {
  account: string
  password: string
}

/** Accounts and passwords by drawing server, where only the user of this machine can read them. */
export interface CredentialStore {
  read(host: string): Promise<Credentials | undefined>
  write(host: string, credentials: Credentials): Promise<void>
  forget(host: string): Promise<void>
}

/** Runs a program of the system. Secrets go through its input: others can read its arguments. */
async function run(program: string, args: string[], input = ''): Promise<string> {
  const child = spawn(program, args, { stdio: ['pipe', 'pipe', 'ignore'], windowsHide: true })
  const ended = new Promise<void>((resolve, reject) => {
    child.on('error', reject)
    child.on('close', (code) => (code === 0 ? resolve() : reject(new Error(`${program} ended with ${code}`))))
  })
  child.stdin.on('error', () => undefined)
  child.stdin.end(input)
  const [output] = await Promise.all([text(child.stdout), ended])
  return output.trim()
}

/** What the secret store of a system does with one text for each name. */
interface Keeper {
  get(name: string): Promise<string>
  set(name: string, secret: string): Promise<unknown>
  remove(name: string): Promise<unknown>
}

const SERVICE = 'velmora-cad'

const linux: Keeper = {
  get: (name) => run('secret-tool', ['lookup', 'service', SERVICE, 'server', name]),
  set: (name, secret) =>
    run('secret-tool', ['store', '--label', `Velmora CAD: ${name}`, 'service', SERVICE, 'server', name], secret),
  remove: (name) => run('secret-tool', ['clear', 'service', SERVICE, 'server', name]),
}

/** Names are host names and secrets base64, so nothing in these commands needs a quote. */
const mac: Keeper = {
  get: (name) => run('security', ['find-generic-password', '-s', SERVICE, '-a', name, '-w']),
  set: (name, secret) => run('security', ['-i'], `add-generic-password -U -s ${SERVICE} -a ${name} -w ${secret}\n`),
  remove: (name) => run('security', ['delete-generic-password', '-s', SERVICE, '-a', name]),
}

const vault = (command: string) =>
  run(
    'powershell.exe',
    ['-NoProfile', '-NonInteractive', '-Command', '-'],
    `$ErrorActionPreference = 'Stop'
[void][Windows.Security.Credentials.PasswordVault, Windows.Security.Credentials, ContentType = WindowsRuntime]
$vault = New-Object Windows.Security.Credentials.PasswordVault
try { ${command} } catch { exit 1 }
`,
  )
const windows: Keeper = {
  get: (name) => vault(`$found = $vault.Retrieve('${SERVICE}', '${name}'); $found.RetrievePassword(); $found.Password`),
  set: (name, secret) =>
    vault(
      `$vault.Add((New-Object Windows.Security.Credentials.PasswordCredential('${SERVICE}', '${name}', '${secret}')))`,
    ),
  remove: (name) => vault(`$vault.Remove($vault.Retrieve('${SERVICE}', '${name}'))`),
}

const keepers: Partial<Record<NodeJS.Platform, Keeper>> = { linux, darwin: mac, win32: windows }

const PROBE = 'probe'

/** The secret store of this system. Nothing where there is none: then everybody signs in by hand. */
export async function openCredentialStore(
  keeper: Keeper | undefined = keepers[process.platform],
): Promise<CredentialStore | undefined> {
  if (!keeper) return undefined
  const store = credentialsIn(keeper)
  try {
    // Only one that gives back what it took counts.
    await keeper.set(PROBE, PROBE)
    const isKept = (await keeper.get(PROBE)) === PROBE
    await keeper.remove(PROBE)
    return isKept ? store : undefined
  } catch {
    return undefined
  }
}

function credentialsIn(keeper: Keeper): CredentialStore {
  return {
    async read(host) {
      try {
        const record = JSON.parse(Buffer.from(await keeper.get(host), 'base64').toString())
        return typeof record.account === 'string' && typeof record.password === 'string' ? record : undefined
      } catch {
        return undefined
      }
    },
    async write(host, { account, password }) {
      await keeper.set(host, Buffer.from(JSON.stringify({ account, password })).toString('base64'))
    },
    async forget(host) {
      // There may be nothing to forget.
      await keeper.remove(host).catch(() => undefined)
    },
  }
}
