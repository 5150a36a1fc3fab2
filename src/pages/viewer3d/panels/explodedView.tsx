/*
 * Controls how far and in which way a model is pulled apart. The jig holds mode, direction, level
 * and intensity; the panel shows them, with defaults for what is not set, and sends back single
 * changes. Direction and level appear only in mode 1, whereas the intensity slider is there in
 * both modes.
 */
import { Select } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { ExplodedAttr } from '#viewer3d/tools/explosion/explodedViewJig.ts'
import { useJigAttr, useViewer } from '../context.ts'
import { ToolSlider } from '../ToolSlider.tsx'
import './tools.css'

/**
 * The position in the list is the value the jig gets, so reordering would change the meaning: 0 is
 * free, 1 is advanced.
 */
const modes = ['free_explosion', 'advanced_explosion']
/**
 * Sent by position as well: 'y' goes out as 2.
 */
const directions = ['center', 'x', 'y', 'z']
const levels = [1, 2, 3, 4, 5]
const MOST = 10

export default function ExplodedViewPanel() {
  const text = useText()
  const { structureStore } = useViewer()
  const [attr, update] = useJigAttr<Partial<ExplodedAttr>>(JIGID.EXPLODEDVIEW)
  const { mode = 0, dir = 0, level = 1, intensity = 0 } = attr
  const send = (message: Partial<ExplodedAttr>) => update(message)
  // Values count up from first. Directions start at 0, but levels start at 1, so that level_3 has
  // the value 3.
  const options = (names: readonly string[], first = 0) =>
    names.map((name, i) => ({ value: i + first, label: text(`viewer3d.exploded.${name}`) }))
  return (
    <div className="tool-panel">
      {/* Files have no assemblies. */}
      {structureStore.getStructureTreeData.length > 0 && (
        <Select
          value={mode}
          options={options(modes)}
          onChange={(value) => send({ mode: value as ExplodedAttr['mode'] })}
        />
      )}
      {mode === 1 && (
        <>
          <Select
            value={dir}
            options={options(directions)}
            onChange={(value) => send({ dir: value as ExplodedAttr['dir'] })}
          />
          <Select
            value={level}
            options={options(
              levels.map((number) => `level_${number}`),
              1,
            )}
            onChange={(value) => send({ level: value })}
          />
        </>
      )}
      <ToolSlider
        label={text('viewer3d.exploded.intensity')}
        min={0}
        max={MOST}
        step={0.1}
        value={intensity}
        onChange={(value) => send({ intensity: value })}
      />
    </div>
  )
}
