import { EventManager } from '#common/events.ts'
import { UserError } from '#common/program/notify.ts'
import { openDownloadDialog } from '#common/page/page.ts'
import { endpointPath } from '#common/protocol/endpoints.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import type { HttpClient } from '#database/api/httpClient.ts'
import type { DownloadNotice, DownloadPort, DownloadRequest } from '#editor/ports.ts'
import { ExportDrawingFileType, getDownLoadOpts, type PickerOptions } from './fileKinds.ts'
import { isOver, type Stage, type TransferProgress, transferProgress } from './stages.ts'

/** As much of a chosen file as is needed to fill it. */
export interface SaveTarget {
  createWritable(): Promise<WritableStream<Uint8Array>>
}

export interface DownloadRecord extends Partial<TransferProgress> {
  readonly drawingId: string
  readonly fileName: string
  readonly stage: Stage
  readonly open: boolean
  /** Why it failed, for people. */
  readonly reason?: { id: string; values?: UserError['values'] }
  /** The user has stopped it. */
  readonly isCancelled?: boolean
}

/** What belongs to one request alone. */
interface Job {
  request: DownloadRequest
  target?: SaveTarget
  end: AbortController
}

interface Options {
  http: Pick<HttpClient, 'open' | 'url'>
  textOf(messageId: string): string
  /** Browsers that have none put files where they always do. */
  showSaveFilePicker?(options: PickerOptions): Promise<SaveTarget>
  saveAs?(file: Blob, fileName: string): void
  now?(): number
}

/** A connection that brings nothing for so long is dead. */
const SILENCE = 30_000
/** Progress is shown this often at most. */
const REPORT_TIME = 100
/** Long enough for the browser to take a file over. */
const TAKEN = 60_000
const REFUSED = 'The request is not allowed by the user agent or the platform in the current context'

const isCancelled = (error: unknown) => (error as Error | undefined)?.name === 'AbortError'

/** Brings files to the user's machine, and says how far they are. A drawing has one request of each kind at a time. */
export class DownloadManager implements DownloadPort {
  readonly notifications = new Map<string, DownloadRecord>()
  readonly changed = new EventManager()
  /** How long one can read what became of a file. */
  timeout = 4000
  private readonly jobs = new Map<string, Job>()

  constructor(private readonly options: Options) {}

  genUniqId = ({ drawingId, type }: Pick<DownloadRequest, 'drawingId' | 'type'>): string => `${drawingId} ${type}`

  // ----- records -----

  getNotification(key: string): DownloadRecord | undefined {
    return this.notifications.get(key)
  }

  updateNotification(key: string, fields: Partial<DownloadRecord>): void {
    const record = this.notifications.get(key)
    if (!record) return
    this.notifications.set(key, { ...record, ...fields })
    this.changed.dispatch()
  }

  removeNotification(key: string): void {
    this.jobs.get(key)?.end.abort()
    this.jobs.delete(key)
    if (this.notifications.delete(key)) this.changed.dispatch()
  }

  private setupNotification(key: string, { drawingId, fileName, open = false }: DownloadRequest): void {
    this.notifications.set(key, { drawingId, fileName, stage: 0, open })
    this.changed.dispatch()
  }

  /** The record stays until it can have been read; a new request of that kind need not wait for it. */
  private finish(key: string, fields: Partial<DownloadRecord>): void {
    const job = this.jobs.get(key)
    this.updateNotification(key, fields)
    setTimeout(() => {
      if (this.jobs.get(key) === job) this.removeNotification(key)
    }, this.timeout)
  }

  // ----- requests -----

  /** Nothing is awaited before the browser is asked for a place: it shows that question only within a click. */
  async initNotification(request: DownloadRequest): Promise<void> {
    const key = this.genUniqId(request)
    const known = this.notifications.get(key)
    if (known && isOver(known.stage)) this.removeNotification(key)
    if (this.jobs.has(key)) return
    const job: Job = { request, end: new AbortController() }
    this.jobs.set(key, job)
    try {
      job.target = await this.askForPlace(request)
    } catch (error) {
      console.warn('取消下载', error)
      this.jobs.delete(key)
      return
    }
    this.setupNotification(key, request)
    const { drawingId, type, path, exportDrawing } = request
    try {
      if (path || type === ExportDrawingFileType.source) await this.notify({ drawingId, type, stage: 4, path })
      else {
        const file = await exportDrawing?.(request)
        if (file) await this.keep(key, job, file)
      }
    } catch (error) {
      this.fail(key, job, error)
    }
  }

  private async askForPlace({ fileName, showSaveFilePicker = true, noNeedSave }: DownloadRequest) {
    const { showSaveFilePicker: ask, textOf } = this.options
    const options = getDownLoadOpts(fileName, textOf)
    if (!options || !ask || !showSaveFilePicker || noNeedSave) return undefined
    try {
      return await ask(options)
    } catch (error) {
      if (isCancelled(error)) throw error
      console.warn(error)
      return undefined
    }
  }

  /** Starts again what has failed. */
  retry(key: string): void {
    const job = this.jobs.get(key)
    if (job) void this.initNotification(job.request)
  }

  cancel(key: string): void {
    const record = this.notifications.get(key)
    if (!record || isOver(record.stage)) return
    this.jobs.get(key)?.end.abort()
    this.finish(key, { stage: -1, isCancelled: true })
  }

  private fail(key: string, job: Job, error: unknown): void {
    const stage = this.notifications.get(key)?.stage
    if (this.jobs.get(key) !== job || stage === undefined || isOver(stage)) return
    console.warn(error)
    const reason = error instanceof UserError ? { id: error.messageId, values: error.values } : undefined
    this.finish(key, { stage: -1, reason })
  }

  /** Reports of requests that are over say nothing. */
  async notify({ stage, path, ...notice }: DownloadNotice): Promise<void> {
    const key = this.genUniqId(notice)
    const record = this.notifications.get(key)
    const job = this.jobs.get(key)
    if (!record || !job || isOver(record.stage)) return
    if (stage === -1 || stage === 5) {
      this.finish(key, { stage })
      return
    }
    this.updateNotification(key, { stage })
    if (stage !== 4) return
    const isSource = notice.type === ExportDrawingFileType.source
    try {
      if (path) await this.download(endpointPath(fileEndpoints.fileByPath, {}, { path }), key, job, record.open)
      else if (isSource) await this.download(endpointPath(fileEndpoints.fileById, { id: notice.drawingId }), key, job)
      else this.finish(key, { stage: 5 })
    } catch (error) {
      this.fail(key, job, error)
      throw error
    }
  }

  // ----- transfer -----

  private async download(path: string, key: string, job: Job, open = false): Promise<void> {
    const file = await this.fetchFile(path, job.end.signal, (progress) => {
      if (this.jobs.get(key) === job) this.updateNotification(key, progress)
    })
    await this.keep(key, job, file, open)
  }

  private async keep(key: string, job: Job, file: Blob, open = job.request.open): Promise<void> {
    job.end.signal.throwIfAborted()
    const { noNeedSave, handleFileBlob, fileName } = job.request
    if (!noNeedSave) await this.handleFile(file, fileName, job)
    handleFileBlob?.(file)
    if (open) this.openFile(file, fileName)
    if (this.jobs.get(key) === job) this.finish(key, { stage: 5 })
  }

  /** The file stays with the browser, which keeps long ones on the disk. */
  private async fetchFile(path: string, signal: AbortSignal, report: (progress: TransferProgress) => void) {
    const { http, now = () => performance.now() } = this.options
    const silence = new AbortController()
    let timer = setTimeout(() => silence.abort(), SILENCE)
    const either = AbortSignal.any([signal, silence.signal])
    try {
      const response = await http.open('GET', http.url(path), undefined, {}, either)
      if (!response.ok || !response.body) throw new Error(`The file did not come: ${response.status}`)
      const total = Number(response.headers.get('content-length'))
      const start = now()
      const transfer = { start, previousTime: start, previousLoaded: 0 }
      let loaded = 0
      const counter = new TransformStream<Uint8Array, Uint8Array>({
        transform(piece, controller) {
          clearTimeout(timer)
          timer = setTimeout(() => silence.abort(), SILENCE)
          loaded += piece.byteLength
          const time = now()
          if (time - transfer.previousTime >= REPORT_TIME || loaded === total) {
            report(transferProgress(transfer, loaded, total, time))
            Object.assign(transfer, { previousTime: time, previousLoaded: loaded })
          }
          controller.enqueue(piece)
        },
      })
      return await new Response(response.body.pipeThrough(counter, { signal: either })).blob()
    } finally {
      clearTimeout(timer)
    }
  }

  /** A file that breaks off leaves what was there before. */
  private async handleFile(file: Blob, fileName: string, { target, end }: Job): Promise<void> {
    if (target)
      try {
        await file.stream().pipeTo(await target.createWritable(), { signal: end.signal })
        return
      } catch (error) {
        console.warn('保存失败', error)
        if (!String((error as Error).message).includes(REFUSED)) throw error
      }
    this.genObjectURL(file, fileName)
  }

  genObjectURL(file: Blob, fileName: string): void {
    const { saveAs = (blob, name) => openDownloadDialog(blob, name, TAKEN) } = this.options
    saveAs(file, fileName)
  }

  private openFile(file: Blob, fileName: string): void {
    const address = URL.createObjectURL(file)
    // Fetching it may have taken longer than a browser lets a click open windows.
    if (!window.open(address)) this.genObjectURL(file, fileName)
    setTimeout(() => URL.revokeObjectURL(address), TAKEN)
  }
}
