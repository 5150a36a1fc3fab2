/*
 * Shows how many faces are selected, or a tip when there are none, and lets the user clear them. A
 * count not yet set is taken as 0, which also disables the button.
 */
import { Button } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import { useJigAttr } from '../context.ts'
import './tools.css'

export default function HideFacePanel() {
  const text = useText()
  const [{ selectObjNum: count = 0 }, send] = useJigAttr<{ selectObjNum?: number }>(
    JIGID.HIDEFACE,
    'noticeUpdateHideFaceDlg',
  )
  return (
    <div className="tool-panel">
      {count ? text('viewer3d.hideFace.count', { count }) : text('viewer3d.hideFace.tip')}
      <Button disabled={!count} onClick={() => send({ clear: true })}>
        {text('viewer3d.hideFace.clear')}
      </Button>
    </div>
  )
}
