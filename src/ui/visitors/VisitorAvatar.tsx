/*
 * Shows a visitor's name and a sign-in button, and follows changes of the user through
 * authorizationChanged.
 */
import { Button } from 'antd'
import { DbUser } from '#common/user.ts'
import { VlAvatar } from '../kit/fields/Avatar.tsx'
import { useEventValue, usePage, useText } from '../kit/context.ts'
import { handleVisitorLogin } from './visitorLogin.ts'
import './visitors.css'

/** Under which name a visitor writes, and his way to an account. */
export default function VisitorAvatar() {
  const text = useText()
  const { app } = usePage()
  const user = DbUser.instance
  // Undefined stands for somebody with an account, for whom nothing is shown. A visitor with an
  // empty name still gets the button, just without the avatar.
  const name = useEventValue(user.events.authorizationChanged, () => (user.isAnonymous ? user.displayName : undefined))
  if (name === undefined) return null
  return (
    <div className="visitor-avatar">
      {name && <VlAvatar data={{ id: user.id, displayName: name, organization: user.organization?.name }} size={20} />}
      <Button size="small" onClick={() => handleVisitorLogin(app, user)}>
        {text('visitor.signIn')}
      </Button>
    </div>
  )
}
