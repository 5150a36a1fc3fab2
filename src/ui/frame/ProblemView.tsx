/*
 * Shows a problem as a translated warning, marked as an alert for screen readers, with two ways
 * out: a link to the root of the site, or a retry that is left to the caller.
 */
import { Button, Result } from 'antd'
import { useText } from '../kit/context.ts'

/** Stands where a drawing should be. */
export function ProblemView({ problem, onRetry }: { problem: string; onRetry(): void }) {
  const text = useText()
  return (
    <div className="loading-view" role="alert">
      <Result
        status="warning"
        title={text(problem)}
        extra={[
          <Button key="home" href="/">
            {text('menu.drawings')}
          </Button>,
          <Button key="retry" type="primary" onClick={onRetry}>
            {text('noun.retry')}
          </Button>,
        ]}
      />
    </div>
  )
}
