/*
 * Shows an alert with a button that hands the click to `retry`; what is asked again is the
 * caller's business.
 */
import { Button } from 'antd'
import { useText } from '#ui/kit/context.ts'

/** The library can't be reached. */
export function LibraryFailure({ retry }: { retry(): void }) {
  const text = useText()
  return (
    <p role="alert">
      {text('symbolLibrary.failed')}{' '}
      <Button size="small" onClick={retry}>
        {text('noun.retry')}
      </Button>
    </p>
  )
}
