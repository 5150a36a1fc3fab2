/*
 * Draws the settings of the PROJECTION jig and sends each change back as a message with one key.
 * Values come from useJigAttr and no copy is kept here, so what is drawn follows the attributes.
 * The hideOtherSolid switch appears only with SEL_PROJ_OBJ, and a status line only while isWaiting
 * is set.
 */
import { Segmented, Switch } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { ProjectionAttr } from '#viewer3d/tools/projection/projectionJig.ts'
import { ProjObjTypeEnum, ProjViewTypeEnum } from '#viewer3d/tools/projection/views.ts'
import { useJigAttr } from '../context.ts'
import './tools.css'

export default function ProjectionPanel() {
  const text = useText()
  const [attr, update] = useJigAttr<Partial<ProjectionAttr>>(JIGID.PROJECTION, 'waitProjData', 'updateSelObjNum')
  const send = (message: Partial<ProjectionAttr>) => update(message)
  // Each enum value is also the end of its text key, so a new value needs a text under projection.
  const choices = (values: readonly string[]) => values.map((value) => ({ value, label: text(`projection.${value}`) }))
  // The name serves as attribute, message key and text key at once.
  const toggle = (name: 'openProj' | 'hideOtherSolid') => (
    <label className="tool-switch">
      {text(`projection.${name}`)}
      <Switch size="small" checked={attr[name]} onChange={(on) => send({ [name]: on })} />
    </label>
  )
  return (
    <div className="tool-panel">
      {toggle('openProj')}
      <Segmented
        block
        value={attr.projObjType}
        options={choices(Object.values(ProjObjTypeEnum))}
        onChange={(value) => send({ projObjType: value as ProjObjTypeEnum })}
      />
      {attr.projObjType === ProjObjTypeEnum.SEL_PROJ_OBJ && toggle('hideOtherSolid')}
      <Segmented
        block
        size="small"
        value={attr.viewType}
        options={choices(Object.values(ProjViewTypeEnum))}
        onChange={(value) => send({ viewType: value as ProjViewTypeEnum })}
      />
      {attr.isWaiting && <div role="status">{text('projection.wait')}</div>}
    </div>
  )
}
