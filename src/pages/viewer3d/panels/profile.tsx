/*
 * Shows the attributes of the PROFILE jig as controls and sends each change back to it as a
 * partial message. The panel keeps no state of its own: what is drawn comes from useJigAttr, and a
 * changed control sends just the keys it concerns through update. Until posAndAngle is there, the
 * buttons and number fields are disabled, while the plane choice and the switches stay enabled.
 */
import { Button, Segmented, Switch } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { PlaneType, PosAndAngle, ProfileMessage } from '#viewer3d/tools/section/profileJig.ts'
import { useJigAttr } from '../context.ts'
import './tools.css'

/**
 * A message may carry a single field of posAndAngle, but the attributes read here hold the whole
 * of it, so that key gets the full type.
 */
type ProfileAttr = Partial<Omit<ProfileMessage, 'posAndAngle'>> & { posAndAngle?: PosAndAngle; farthest?: number }

/**
 * The order matters: the options are drawn in it, and a clicked option is found again by its
 * index.
 */
const planes: PlaneType[] = ['yz', 'xz', 'xy', 'select_plane']
const switches = ['displayCover', 'showPlane', 'showController'] as const
const rows = [
  { name: 'position', unit: 'mm', fields: ['xOffset', 'yOffset', 'zOffset'] },
  { name: 'angle', unit: '°', fields: ['xAngle', 'yAngle', 'zAngle'] },
] as const

const isOption = (element: Element) => element.tagName === 'LABEL'

export default function ProfilePanel() {
  const text = useText()
  const [attr, update] = useJigAttr<ProfileAttr>(JIGID.PROFILE, 'noticeUpdateProfileDlg')
  const { plane, negate = false, canSelectPoint = false, posAndAngle, normalOffset, farthest = 0 } = attr
  const send = (message: Partial<ProfileMessage>) => update(message)
  return (
    <div className="tool-panel">
      <Segmented<PlaneType>
        block
        value={plane}
        options={planes.map((value) => ({ value, label: text(`viewer3d.profile.${value}`) }))}
        onChange={(value) => send({ plane: value })}
        // Chosen once more, it begins anew: a plane that was turned comes back.
        onClick={({ target }) => {
          // A click on a label reaches this handler twice, for the label and for its input. Only
          // the one on the input counts, so one click sends one message.
          const item = target instanceof HTMLInputElement ? target.closest('label') : undefined
          // Only labels are counted, so other children can't shift the index. With the third label
          // clicked the index is 2 and the plane 'xy'; without an item it is -1, which gives
          // undefined.
          const chosen = planes[[...(item?.parentElement?.children ?? [])].filter(isOption).indexOf(item as Element)]
          if (chosen && chosen === plane) send({ plane })
        }}
      />
      <div className="tool-buttons">
        <Button disabled={!posAndAngle} onClick={() => send({ negate: !negate })}>
          {text('viewer3d.profile.negate')}
        </Button>
        <Button
          disabled={!posAndAngle}
          type={canSelectPoint ? 'primary' : 'default'}
          onClick={() => send({ canSelectPoint: !canSelectPoint })}
        >
          {text('viewer3d.profile.canSelectPoint')}
        </Button>
      </div>
      <div className="tool-places">
        {rows.map(({ name, unit, fields }) => (
          <fieldset key={name} className="tool-values">
            <legend>{text(`viewer3d.profile.${name}`)}</legend>
            {fields.map((field, i) => (
              <NumberInput
                key={field}
                aria-label={`${text(`viewer3d.profile.${name}`)} ${'xyz'[i]}`}
                prefix={'xyz'[i]}
                suffix={unit}
                controls={false}
                min={-farthest}
                max={farthest}
                disabled={!posAndAngle}
                value={posAndAngle?.[field]}
                onChange={(value) => {
                  // Null and a value equal to the present one are not sent. With xOffset at 5,
                  // entering 7 sends only { xOffset: 7 } inside posAndAngle.
                  if (posAndAngle && value !== null && value !== posAndAngle[field])
                    send({ posAndAngle: { [field]: value } })
                }}
                changeOnBlur
              />
            ))}
          </fieldset>
        ))}
      </div>
      <label className="tool-switch">
        {text('viewer3d.profile.normalOffset')}
        <NumberInput
          suffix="mm"
          min={-farthest}
          max={farthest}
          disabled={!posAndAngle}
          value={posAndAngle && normalOffset}
          onChange={(value) => {
            if (value !== null && value !== normalOffset) send({ normalOffset: value })
          }}
          changeOnBlur
        />
      </label>
      {switches.map((name) => (
        <label key={name} className="tool-switch">
          {text(`viewer3d.profile.${name}`)}
          <Switch size="small" checked={attr[name]} onChange={(checked) => send({ [name]: checked })} />
        </label>
      ))}
    </div>
  )
}
