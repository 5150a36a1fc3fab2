/*
 * Turns a loading state into a status message: translated title, drawing name, project name if
 * there is one, and a bar whose width is the rounded percentage, so 41.6 gives 42%.
 */
import { useText } from '../kit/context.ts'
import type { LoadingState } from './loadingState.ts'

export function LoadingView({ loading }: { loading: LoadingState }) {
  const text = useText()
  const { drawingPercentage, drawingName, projectName, titleIntl = 'tips.openDrawing.loading' } = loading
  return (
    <div className={`loading-view${loading.pictured ? ' pictured' : ''}`} role="status">
      <div>
        <p>{text(titleIntl)}</p>
        <h2>{drawingName ?? ' '}</h2>
        {projectName && <p>{projectName}</p>}
        <div className="loading-bar">
          <span style={{ width: `${Math.round(drawingPercentage)}%` }} />
        </div>
      </div>
    </div>
  )
}
