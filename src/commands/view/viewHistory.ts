import { isSameView, type MovableView, type ViewState, viewState } from './viewState.ts'

declare module '#common/feature.ts' {
  interface EditorParts {
    viewHistory?: ViewHistory
  }
}

const MAX_VIEWS = 20
/** Milliseconds after which a view that stands still counts as one that somebody has looked at. */
const REST = 500

/** The views that were looked at, by whatever means they were left. */
export class ViewHistory {
  private readonly views: ViewState[] = []
  private resting: ViewState
  private timer?: ReturnType<typeof setTimeout>
  private readonly stop: () => void

  constructor(private readonly view: MovableView) {
    this.resting = viewState(view)
    this.stop = view.viewEvents.canvasTransformChanged.addEventListener(() => this.follow())
  }

  private follow(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.settle(), REST)
  }

  /** What is seen now is a view to come back to, however soon it is left. */
  settle(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    const now = viewState(this.view)
    if (isSameView(now, this.resting)) return
    this.views.push(this.resting)
    if (this.views.length > MAX_VIEWS) this.views.shift()
    this.resting = now
  }

  /** The view before this one, once: the next call gives the one before that. */
  takePrevious(): ViewState | undefined {
    this.settle()
    const { space } = this.resting
    let found = this.views.pop()
    while (found && found.space !== space) found = this.views.pop()
    // Going there is no view to come back to.
    if (found) this.resting = found
    return found
  }

  end(): void {
    clearTimeout(this.timer)
    this.stop()
  }
}
