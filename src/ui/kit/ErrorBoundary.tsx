import { Component, type ErrorInfo, type ReactNode } from 'react'
import './kit.css'

interface Props {
  children: ReactNode
  title?: string
  retry?: string
  /** What stands in place of the content; by default the title with a button that tries again. */
  fallback?: ReactNode
  onError?(): void
}

/** A part of the page that fails leaves the rest alone. */
export class ErrorBoundary extends Component<Props, { error?: Error }> {
  override state: { error?: Error } = {}

  static getDerivedStateFromError(error: Error) {
    return { error }
  }

  override componentDidCatch(error: Error, info: ErrorInfo): void {
    console.error(error, info.componentStack)
    this.props.onError?.()
  }

  override render(): ReactNode {
    if (!this.state.error) return this.props.children
    return (
      this.props.fallback ?? (
        <div className="failure" role="alert">
          <p>{this.props.title}</p>
          <button type="button" onClick={() => this.setState({ error: undefined })}>
            {this.props.retry}
          </button>
        </div>
      )
    )
  }
}
