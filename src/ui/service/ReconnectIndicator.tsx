/*
 * Renders a spinning status with an explanation in a popover while the service is reconnecting,
 * and nothing otherwise.
 */
import { SyncOutlined } from '@ant-design/icons'
import { Popover } from 'antd'
import { useEventValue, usePage, useText } from '../kit/context.ts'

/** In the header while the connection to the others is being sought. */
export function ReconnectIndicator() {
  const text = useText()
  const { service } = usePage()
  // Without a service this is false. ServiceDialogs sets its flag before it dispatches the event,
  // so a read made upon the event finds the new value.
  const isReconnecting = useEventValue(service?.reconnectingChanged, () => service?.isReconnecting ?? false)
  if (!isReconnecting) return null
  return (
    <Popover
      placement="bottom"
      title={text('dialog.reconnect.autoReconnecting')}
      content={text('dialog.reconnect.tryingAutoReconnect')}
      styles={{ root: { width: 212 } }}
    >
      <span className="commit-state noAnswer" role="status">
        <SyncOutlined aria-hidden spin style={{ marginRight: 6 }} />
        {text('dialog.reconnect.autoReconnecting')}
      </span>
    </Popover>
  )
}
