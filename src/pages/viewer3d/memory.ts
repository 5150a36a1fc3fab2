import { guid } from '#common/ids.ts'
import { Observable } from '#viewer3d/viewer/observable.ts'

/** All windows of the viewer speak through this channel, and nobody from elsewhere can. */
const CHANNEL = 'velmora-viewer-memory'

type Message = { ask: string } | { to: string; bytes: number }

/** How much memory the windows of the viewer take together, in bytes. */
export class MemoryOfWindows {
  readonly total = new Observable(0)
  private readonly channel = new BroadcastChannel(CHANNEL)
  private question = ''

  constructor(private readonly used: () => number) {
    this.channel.onmessage = ({ data }: MessageEvent<Message>) => {
      if ('ask' in data) this.channel.postMessage({ to: data.ask, bytes: this.used() } satisfies Message)
      else if (data.to === this.question && Number.isFinite(data.bytes)) this.total.value += data.bytes
    }
  }

  /** Counts anew; answers to an older question count no more. */
  count(): void {
    this.question = guid()
    this.total.value = this.used()
    this.channel.postMessage({ ask: this.question } satisfies Message)
  }

  dispose(): void {
    this.channel.close()
  }
}
