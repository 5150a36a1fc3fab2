import { spawn } from 'node:child_process'
import { createHash, verify } from 'node:crypto'
import { chmod, mkdir, open, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Config } from '../config.ts'
import type { Log } from '../servers/probe.ts'
import { isWebAddress } from '../tabs/tabAddress.ts'

/** What stands at the configured address. */
export interface UpdateOffer {
  version: string
  /** Of the installer, absolute or beside the offer. */
  url: string
  sha256: string
  /** Base64, over `signedText`. */
  signature: string
}

/** The version is signed too: an old installer must not come as a new one. */
export const signedText = ({ version, sha256 }: Pick<UpdateOffer, 'version' | 'sha256'>): Buffer =>
  Buffer.from(`${version}\n${sha256.toLowerCase()}`)

export function isNewer(version: string, than: string): boolean {
  const [a, b] = [version, than].map((text) => text.split('.').map(Number))
  const at = [0, 1, 2].find((i) => (a[i] ?? 0) !== (b[i] ?? 0))
  return at !== undefined && (a[at] ?? 0) > (b[at] ?? 0)
}

/** Looks for a newer version and fetches it. Only what the maker has signed ever runs. */
export class Updater {
  private ready?: string
  private running?: Promise<void>

  constructor(
    private readonly config: Pick<Config, 'updateAddress' | 'updateKey'> & { folder: string; version: string },
    private readonly log: Log,
  ) {}

  get isOn(): boolean {
    return Boolean(this.config.updateAddress && this.config.updateKey)
  }

  check(): Promise<void> {
    this.running ??= this.fetchNewer()
      .catch((error) => {
        console.error(error)
        this.log(true, 'update-failed')
      })
      .finally(() => {
        this.running = undefined
      })
    return this.running
  }

  private async fetchNewer(): Promise<void> {
    const { updateAddress, updateKey, version, folder } = this.config
    if (!updateAddress || !updateKey) return
    const answer = await fetch(updateAddress, { signal: AbortSignal.timeout(10_000) })
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    const offer: UpdateOffer = await answer.json()
    if (!isNewer(offer.version, version)) return this.log(true, 'no-update')
    if (!verify(null, signedText(offer), updateKey, Buffer.from(offer.signature, 'base64')))
      throw new Error('The update is not signed by its maker')
    const url = new URL(offer.url, answer.url)
    if (!isWebAddress(url.href)) throw new Error('An update comes from the web')
    this.log(true, 'confirmDownload')
    // What was checked before goes, and what takes its place may break off.
    this.ready = undefined
    await rm(folder, { recursive: true, force: true })
    await mkdir(folder, { recursive: true })
    const name = /[\w.-]+$/.exec(url.pathname)?.[0].replace(/^\.+/, '') || 'update'
    const file = join(folder, name)
    try {
      if ((await this.download(url, file)) !== offer.sha256.toLowerCase()) throw new Error('The update arrived damaged')
    } catch (error) {
      await rm(file, { force: true })
      throw error
    }
    await chmod(file, 0o700)
    this.ready = file
    this.log(true, 'update-ready', { version: offer.version })
  }

  /** Answers with the hash of what came. */
  private async download(url: URL, file: string): Promise<string> {
    const answer = await fetch(url)
    if (!answer.ok || !answer.body) throw new Error(`HTTP ${answer.status}`)
    const size = Number(answer.headers.get('content-length')) || 0
    const hash = createHash('sha256')
    const target = await open(file, 'w', 0o600)
    let received = 0
    let told = 0
    try {
      for await (const bytes of answer.body) {
        hash.update(bytes)
        await target.write(bytes)
        received += bytes.length
        const percent = size ? (received / size) * 100 : 0
        if (percent - told < 1 && received < size) continue
        told = percent
        this.log(true, 'download-progress', { percent })
      }
    } finally {
      await target.close()
    }
    return hash.digest('hex')
  }

  /** Starts what was fetched and checked. False when there is nothing. */
  install(): boolean {
    if (!this.ready) return false
    spawn(this.ready, { detached: true, stdio: 'ignore' })
      .on('error', (error) => console.error(error))
      .unref()
    return true
  }
}
