/*
 * Builds or changes a reference object through the REFERNECEOBJ jig: its type, the way it is
 * built, its name, and an offset and rotation. The panel only mirrors the attributes from
 * useJigAttr and answers each input with a message of one key. The type decides which texts the
 * modes get and whether a rotation is offered; the number of modes comes from the jig.
 */
import { Button, Input, Segmented, Select } from 'antd'
import type { Vector3 } from 'three'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import { REFERENCE, type ReferenceType } from '#viewer3d/tools/reference/forms.ts'
import type { ReferenceMessages } from '#viewer3d/tools/reference/referenceObjJig.ts'
import { useJigAttr } from '../context.ts'
import { VectorFields } from './reference/VectorFields.tsx'
import './tools.css'

interface ReferenceAttr {
  referenceType?: ReferenceType
  /**
   * The index of the chosen mode as a string, since the options use strings as values.
   */
  oprationId?: string
  /** How many ways there are to build one. */
  modes?: number
  objName?: string
  haveSameName?: boolean
  haveCreated?: boolean
  isModify?: boolean
  /**
   * While undefined, its three fields are empty and disabled.
   */
  offset?: Vector3
  rotate?: Vector3
}

export default function ReferenceObjPanel() {
  const text = useText()
  const [attr, update] = useJigAttr<ReferenceAttr>(JIGID.REFERNECEOBJ, 'noticeUpdateReferenceObjDlg')
  // Without attributes the panel stands on a point with mode '0', and modes 0 gives an empty list.
  // With modes 3 the options are '0', '1' and '2'.
  const { referenceType = REFERENCE.POINT, oprationId = '0', modes = 0, objName = '' } = attr
  const { haveSameName = false, haveCreated = false, isModify = false, offset, rotate } = attr
  const send = (message: Partial<ReferenceMessages>) => update(message)
  // A point gets no rotation fields. Cancel is enabled by haveCreated or isModify, but apply needs
  // haveCreated in both cases, besides a name that is neither blank nor taken.
  return (
    <div className="tool-panel">
      <Segmented<ReferenceType>
        block
        value={referenceType}
        options={Object.values(REFERENCE).map((value) => ({ value, label: text(`manage_dialog['${value}']`) }))}
        onChange={(referenceType) => send({ referenceType })}
      />
      <Select
        aria-label={text('viewer3d.reference.mode')}
        value={oprationId}
        options={Array.from({ length: modes }, (_, i) => ({
          value: String(i),
          label: text(`viewer3d.reference.${referenceType}.${i}`),
        }))}
        onChange={(oprationId) => send({ oprationId })}
      />
      <Input
        aria-label={text('viewer3d.reference.name')}
        prefix={text('viewer3d.reference.name')}
        value={objName}
        status={haveSameName ? 'error' : undefined}
        title={haveSameName ? text('viewer3d.reference.sameName') : undefined}
        maxLength={100}
        onChange={({ target }) => send({ objName: target.value })}
      />
      <div className="tool-places">
        <VectorFields
          title={text('viewer3d.reference.offset')}
          unit="mm"
          value={offset}
          onChange={(offset) => send({ offset })}
        />
        {referenceType !== REFERENCE.POINT && (
          <VectorFields
            title={text('viewer3d.reference.rotation')}
            unit="°"
            value={rotate}
            onChange={(rotate) => send({ rotate })}
          />
        )}
      </div>
      <div className="tool-buttons">
        <Button disabled={!haveCreated && !isModify} onClick={() => send({ cancel: true })}>
          {text('viewer3d.reference.cancel')}
        </Button>
        <Button
          type="primary"
          disabled={!haveCreated || !objName.trim() || haveSameName}
          onClick={() => send({ apply: true })}
        >
          {text('viewer3d.reference.apply')}
        </Button>
      </div>
    </div>
  )
}
