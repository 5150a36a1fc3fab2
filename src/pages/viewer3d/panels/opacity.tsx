import { Segmented, Slider } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { OpacityAttr } from '#viewer3d/tools/display/opacityJig.ts'
import { useJigAttr } from '../context.ts'
import './tools.css'

const modes = ['opaque', 'all', 'picked'] as const

export default function OpacityPanel() {
  const text = useText()
  const [{ opacityMode, opacity = 0.5 }, update] = useJigAttr<Partial<OpacityAttr>>(JIGID.OPACITY)
  const send = (message: Partial<OpacityAttr>) => update(message)
  return (
    <div className="tool-panel">
      <Segmented
        block
        value={opacityMode}
        options={modes.map((value) => ({ value, label: text(`viewer3d.opacity.${value}`) }))}
        onChange={(value) => send({ opacityMode: value })}
      />
      <div>
        {text('viewer3d.opacity.opacity')}
        <Slider
          min={10}
          max={90}
          value={Math.round(100 * opacity)}
          disabled={opacityMode === 'opaque'}
          ariaLabelForHandle={text('viewer3d.opacity.opacity')}
          tooltip={{ formatter: (value) => `${value} %` }}
          onChange={(value) => send({ opacity: value / 100 })}
        />
      </div>
    </div>
  )
}
