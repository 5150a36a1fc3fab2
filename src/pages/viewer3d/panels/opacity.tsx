/*
 * Switches between opaque and see-through display and sets how strong the effect is. A new mode is
 * first only remembered, so that the spinner can appear, and goes to the jig a moment later; the
 * slider's value goes there at once. Models with too many faces get both controls disabled and a
 * note.
 */
import { Segmented, Spin } from 'antd'
import { useEffect, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { OpacityAttr } from '#viewer3d/tools/display/opacityJig.ts'
import { useJigAttr, useViewer } from '../context.ts'
import { ToolSlider } from '../ToolSlider.tsx'
import './tools.css'

type Mode = OpacityAttr['opacityMode']
const modes: readonly Mode[] = ['opaque', 'all', 'picked']

/** What is seen through has to be sorted for each picture. With more faces one would wait for every turn. */
const MOST_FACES = 1_000_000

/** Milliseconds in which the page can show that it is at work. */
const PAINT = 50

export default function OpacityPanel() {
  const text = useText()
  const { viewerStore } = useViewer()
  // The jig keeps a fraction and the slider shows per cent: 0.5 appears as 50, and 90 is sent as
  // 0.9. Rounding is needed, since 100 * 0.29 gives slightly less than 29.
  const [{ opacityMode, opacity = 0.5 }, update] = useJigAttr<Partial<OpacityAttr>>(JIGID.OPACITY)
  // The mode chosen but not yet applied. While it is set, the spinner turns and the control
  // already shows it.
  const [awaited, setAwaited] = useState<Mode>()
  const isTooLarge = viewerStore.modelFaceNum > MOST_FACES
  useEffect(() => {
    if (!awaited) return
    const timer = setTimeout(() => {
      update({ opacityMode: awaited })
      setAwaited(undefined)
    }, PAINT)
    // Another choice, or closing the panel, within the delay drops the waiting mode, so only the
    // last one is applied.
    return () => clearTimeout(timer)
  }, [awaited, update])
  return (
    <Spin spinning={Boolean(awaited)}>
      <div className="tool-panel">
        <Segmented<Mode>
          block
          disabled={isTooLarge}
          value={awaited ?? opacityMode}
          options={modes.map((value) => ({ value, label: text(`viewer3d.opacity.${value}`) }))}
          onChange={setAwaited}
        />
        {isTooLarge && text('viewer3d.opacity.tooLarge')}
        <ToolSlider
          label={text('viewer3d.opacity.opacity')}
          min={10}
          max={90}
          value={Math.round(100 * opacity)}
          disabled={opacityMode === 'opaque' || isTooLarge}
          write={(value) => `${value} %`}
          onChange={(value) => update({ opacity: value / 100 })}
        />
      </div>
    </Spin>
  )
}
