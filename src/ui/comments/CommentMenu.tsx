/*
 * A toggle button tied to the page state commentPanelVisible, with a badge that counts unread
 * comments while the panel is closed.
 */
import { Badge } from 'antd'
import { useEditor, useEventValue, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { usePageState } from '../kit/state/pageState.ts'

/** Opens the list of comments, and says how many of them are new. */
export default function CommentMenu() {
  const text = useText()
  const store = useEditor()?.comments
  // Without an editor there is no store; the count is then 0, for which the badge shows nothing.
  const unread = useEventValue(store?.changed, () => store?.unread ?? 0)
  const [isVisible, setIsVisible] = usePageState('commentPanelVisible')
  return (
    <button
      type="button"
      className={isVisible ? 'tool on' : 'tool'}
      aria-label={text('menu.comment')}
      aria-pressed={isVisible ?? false}
      data-hint="menu.comment"
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => setIsVisible(!isVisible)}
    >
      <Badge size="small" count={isVisible ? 0 : unread} offset={[2, -2]}>
        <Icon name="comment" size={16} />
      </Badge>
    </button>
  )
}
