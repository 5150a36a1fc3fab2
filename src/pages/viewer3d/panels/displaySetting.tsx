/*
 * Lets the user choose how two compared models are shown: which parts, in which look, turned to
 * each other or not, and in which colours. The values shown come from the display setting jig, and
 * each control sends it a message with just the one thing that changed. The names of the two
 * models come from the host's compare entry, which may be absent.
 */
import { Button, Checkbox, ColorPicker, Radio, Select, Switch } from 'antd'
import { Fragment } from 'react'
import { useText } from '#ui/kit/context.ts'
import { DISPLAYFUNCID, JIGID } from '#viewer3d/model/ids.ts'
import type { DisplayMessage, DisplaySettings } from '#viewer3d/tools/compare/displaySettingJig.ts'
import { useJigAttr, useViewer } from '../context.ts'
import './information.css'
import './tools.css'

const { DIFFERENCE1_2, DIFFERENCE2_1, DIFFERENCEINTERSECTION, OVERLAPPINGDISPLAY, SEPARATEDISPLAY } = DISPLAYFUNCID
const { AUTOADJUST, KEEPTHEORIGINAL } = DISPLAYFUNCID
/**
 * The order here is the order of the radio buttons. Each value is also the end of a text key under
 * compare, so a new mode needs its text too.
 */
const modes = [SEPARATEDISPLAY, OVERLAPPINGDISPLAY, DIFFERENCEINTERSECTION, DIFFERENCE1_2, DIFFERENCE2_1]
/**
 * Offered in this order, with labels from keys under viewer3d.display.
 */
const looks = [
  DISPLAYFUNCID.COLORING,
  DISPLAYFUNCID.WIREFRAMECOLORING,
  DISPLAYFUNCID.WIREFRAME,
  DISPLAYFUNCID.WIREFRAMEHIDE,
]

export default function DisplaySettingPanel() {
  const text = useText()
  const { compare } = useViewer().host
  const [attr, update] = useJigAttr(JIGID.DISPLAYSETTING, 'updateMeshDataMap')
  // There are no defaults, so the jig must already hold both settings when the panel is drawn.
  // setting1 belongs to what is the same and setting2 to what differs; in each, number 1 is the
  // left model and number 2 the right.
  const { settingMode, direction, wireframeMode, setting1, setting2 } = attr as unknown as DisplaySettings
  // Narrows update to the messages this jig knows, so that a misspelled field fails in type
  // checking.
  const send = (message: DisplayMessage) => update(message)
  return (
    <div className="tool-panel">
      <Radio.Group
        vertical
        value={settingMode}
        options={modes.map((value) => ({ value, label: text(`compare.${value}`) }))}
        onChange={({ target }) => send({ settingMode: target.value })}
      />
      <label className="tool-switch">
        {text('compare.autoAdjust')}
        <Switch
          size="small"
          checked={direction === AUTOADJUST}
          onChange={(isAlike) => send({ direction: isAlike ? AUTOADJUST : KEEPTHEORIGINAL })}
        />
      </label>
      <Select
        value={wireframeMode}
        aria-label={text('viewer3d.display')}
        options={looks.map((value) => ({ value, label: text(`viewer3d.display.${value}`) }))}
        onChange={(value) => send({ wireframeMode: value })}
      />
      <div className="compare-sets">
        <span />
        <header title={compare?.leftName}>{compare?.leftName}</header>
        <header title={compare?.rightName}>{compare?.rightName}</header>
        {[['same', setting1] as const, ['diff', setting2] as const].map(([comparison, setting]) => (
          <Fragment key={comparison}>
            {text(`compare.${comparison}`)}
            {(['l', 'r'] as const).map((order) => {
              // The cell for differing parts of the right model, for example, reads
              // setting2.checkBox2 and setting2.color2, and sends comparison 'diff' with order
              // 'r'. Reading and sending must keep to the same side.
              const isLeft = order === 'l'
              // The checkbox has no visible label, so its name joins the row and the model for
              // screen readers.
              const name = `${text(`compare.${comparison}`)}: ${isLeft ? compare?.leftName : compare?.rightName}`
              return (
                <span key={order}>
                  <Checkbox
                    aria-label={name}
                    checked={isLeft ? setting.checkBox1 : setting.checkBox2}
                    onChange={({ target }) => send({ checkChange: { comparison, order, check: target.checked } })}
                  />
                  <ColorPicker
                    size="small"
                    disabledAlpha
                    value={isLeft ? setting.color1 : setting.color2}
                    onChangeComplete={(color) =>
                      send({ colorChange: { comparison, order, color: color.toHexString() } })
                    }
                  />
                </span>
              )
            })}
          </Fragment>
        ))}
      </div>
      <Button onClick={() => send({ cancel: true })}>{text('compare.cancel')}</Button>
    </div>
  )
}
