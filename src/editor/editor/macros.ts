import type { MatrixRecord } from '#geometry/base/types.ts'
import type { MacroPort } from '../ports.ts'
import type { EditorEvents } from './events.ts'

/** The status of a service while it records. */
const STARTED = 'Started'

interface MacroHost {
  readonly events: Pick<EditorEvents, 'macroStatusChanged'>
  readonly drawingView: { getTransform(): MatrixRecord }
  readonly services: { createMacro(editor: any): MacroPort }
}

/** Records what the user does, and plays scripts. */
export class EditorMacros {
  service?: MacroPort
  private recording = false

  constructor(private readonly host: MacroHost) {}

  get recorder(): MacroPort['recorder'] | undefined {
    return this.recording ? this.service?.recorder : undefined
  }

  clean(): void {
    this.recording = false
    this.service?.destroy?.()
    this.service = undefined
  }

  record(): MacroPort {
    this.clean()
    const service = this.host.services.createMacro(this.host)
    this.service = service
    service.events.statusChanged.addEventListener((status, params) => {
      this.recording = status === STARTED
      this.host.events.macroStatusChanged.dispatch({ type: 'recorder', status, params })
    })
    service.record()
    const { a, b, c, d, tx, ty } = this.host.drawingView.getTransform()
    // A script plays on the same part of the drawing, or its picks would hit something else.
    service.recorder.recordAction({ type: 'option', name: 'transform', attrs: [a, b, c, d, tx, ty].join(',') })
    return service
  }

  run(): MacroPort {
    return this.host.services.createMacro(this.host)
  }

  command(name: string): void {
    this.recorder?.recordAction({ type: 'command', name })
  }

  option(name: string): void {
    this.recorder?.recordAction({ type: 'option', name })
  }
}
