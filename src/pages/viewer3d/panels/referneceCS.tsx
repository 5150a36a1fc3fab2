/*
 * Edits a coordinate system through the REFERNECECS jig: its name, the origin and two directions,
 * offset and rotation, and whether it is in use. Attributes come in from useJigAttr, and each
 * control sends a message with one key; nothing is stored in the panel. The steps array describes
 * the three picking steps, which the markup then draws in one loop. Apply and cancel are messages
 * too, so the jig decides what becomes of the entries.
 */
import { CheckOutlined, SwapOutlined } from '@ant-design/icons'
import { Button, Input, Select, Switch } from 'antd'
import type { Vector3 } from 'three'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { SystemMessages, SystemStage } from '#viewer3d/tools/reference/referenceCSJig.ts'
import { AXES, type AxisName } from '#viewer3d/tools/reference/systemForm.ts'
import { useJigAttr } from '../context.ts'
import { VectorFields } from './reference/VectorFields.tsx'
import './reference/reference.css'
import './tools.css'

interface SystemAttr {
  stage?: SystemStage
  newName?: string
  haveSameName?: boolean
  isCurrent?: boolean
  isModify?: boolean
  /** Its name can't be changed, and it is no choice which one is in use. */
  isOfModel?: boolean
  isWorld?: boolean
  /**
   * Apply stays disabled until this is true.
   */
  isWhole?: boolean
  /**
   * This and the next two put a check mark on their step; for the two directions they also enable
   * the reverse button.
   */
  haveOrigin?: boolean
  haveFirst?: boolean
  haveSecond?: boolean
  currentDirAxis?: AxisName
  currentProAxis?: AxisName
  offset?: Vector3
  rotate?: Vector3
}

/**
 * One picking step as the loop draws it. The origin has no axis, and without an axis neither the
 * axis list nor the reverse button is drawn, so choose and reverse are needed only along with
 * axis.
 */
interface Step {
  key: 'origin' | 'first' | 'second'
  stage: SystemStage
  isThere?: boolean
  /** Of a direction: the axis that it sets. */
  axis?: AxisName
  choose?(axis: AxisName): void
  reverse?(): void
}

export default function ReferenceCSPanel() {
  const text = useText()
  const [attr, update] = useJigAttr<SystemAttr>(JIGID.REFERNECECS, 'noticeUpdateReferenceCSDlg')
  // Missing flags count as false, so a panel without attributes can't apply. offset and rotate
  // have no default: undefined disables their fields.
  const { stage, newName = '', haveSameName = false, isCurrent = false, isWhole = false, offset, rotate } = attr
  const { currentDirAxis = 'X', currentProAxis = 'Y', haveFirst, haveSecond, haveOrigin, isOfModel, isWorld } = attr
  const send = (message: Partial<SystemMessages>) => update(message)
  // The stage names are fixed and don't follow the chosen axis: with currentDirAxis 'Z' the first
  // direction still sends the stage 'xDirection'.
  const steps: Step[] = [
    { key: 'origin', stage: 'origin', isThere: haveOrigin },
    {
      ...{ key: 'first', stage: 'xDirection', isThere: haveFirst, axis: currentDirAxis },
      choose: (axis: AxisName) => send({ currentDirAxis: axis }),
      // A reversal names the step, not the axis, so it holds whichever axis the step sets.
      reverse: () => send({ reverse: 'first' }),
    },
    {
      ...{ key: 'second', stage: 'yDirection', isThere: haveSecond, axis: currentProAxis },
      choose: (axis: AxisName) => send({ currentProAxis: axis }),
      reverse: () => send({ reverse: 'second' }),
    },
  ]
  // The name is sent as typed at each change and trimmed only for the check on apply, where a name
  // of mere spaces counts as empty. A name already taken marks the field and blocks apply too.
  return (
    <div className="tool-panel">
      <Input
        aria-label={text('viewer3d.reference.name')}
        prefix={text('viewer3d.reference.name')}
        value={newName}
        disabled={isOfModel}
        status={haveSameName ? 'error' : undefined}
        title={haveSameName ? text('viewer3d.reference.sameName') : undefined}
        maxLength={100}
        onChange={({ target }) => send({ newName: target.value })}
      />
      {steps.map((step) => {
        const name = text(`viewer3d.system.${step.key}`)
        return (
          <div key={step.key} className="system-step">
            <Button
              type={step.stage === stage ? 'primary' : 'default'}
              icon={step.isThere && <CheckOutlined aria-hidden />}
              onClick={() => send({ stage: step.stage })}
            >
              {name}
            </Button>
            {step.axis && (
              <>
                <Select
                  aria-label={text('viewer3d.system.axis', { name })}
                  value={step.axis}
                  options={AXES.map((value) => ({ value, label: value }))}
                  onChange={step.choose}
                />
                <Button
                  disabled={!step.isThere}
                  icon={<SwapOutlined aria-hidden />}
                  title={text('viewer3d.system.reverse', { name })}
                  onClick={step.reverse}
                />
              </>
            )}
          </div>
        )
      })}
      <div className="tool-places">
        <VectorFields
          title={text('viewer3d.reference.offset')}
          unit="mm"
          value={offset}
          onChange={(offset) => send({ offset })}
        />
        <VectorFields
          title={text('viewer3d.reference.rotation')}
          unit="°"
          value={rotate}
          onChange={(rotate) => send({ rotate })}
        />
      </div>
      {isWorld && <Button onClick={() => send({ reset: true })}>{text('viewer3d.system.reset')}</Button>}
      {!isOfModel && (
        <label className="tool-switch">
          {text('viewer3d.system.inUse')}
          <Switch size="small" checked={isCurrent} onChange={(isCurrent) => send({ isCurrent })} />
        </label>
      )}
      <div className="tool-buttons">
        <Button onClick={() => send({ cancel: true })}>{text('viewer3d.reference.cancel')}</Button>
        <Button
          type="primary"
          disabled={!isWhole || !newName.trim() || haveSameName}
          onClick={() => send({ apply: true })}
        >
          {text('viewer3d.reference.apply')}
        </Button>
      </div>
    </div>
  )
}
