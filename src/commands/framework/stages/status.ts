export type RunStatus = 'inited' | 'running' | 'paused' | 'cleanup' | 'stoped'

/** What commands and jigs share: whether they run. */
export class BaseStatus {
  status: RunStatus = 'inited'

  get isRunning(): boolean {
    return this.status === 'running'
  }
  get isPaused(): boolean {
    return this.status === 'paused'
  }
  get isCleanup(): boolean {
    return this.status === 'cleanup'
  }
  get isStoped(): boolean {
    return this.status === 'stoped'
  }

  /** With `resume` goes on, unless everything is over. */
  pause(resume = false): void {
    if (!resume) {
      if (this.isRunning) this.status = 'paused'
    } else if (!this.isCleanup && !this.isStoped) this.status = 'running'
  }
}
