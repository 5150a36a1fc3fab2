/*
 * Lists the rows that a jig reports and turns clicks on them into messages for that jig. The
 * caller picks the jig and its event, so the same list serves different kinds of objects. Only the
 * search text is local state; the rows are filtered anew at each render, and the actions
 * themselves are left to the jig.
 */
import { DeleteOutlined, EditOutlined, EyeInvisibleOutlined, EyeOutlined } from '@ant-design/icons'
import { Input, Radio } from 'antd'
import { useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import type { JIGID } from '#viewer3d/model/ids.ts'
import type { ManagedRow, ManageMessages } from '#viewer3d/tools/reference/manageJig.ts'
import type { ViewerEventName } from '#viewer3d/viewer/events.ts'
import { useJigAttr } from '../../context.ts'
import '../tools.css'
import './reference.css'

/** Named objects of the user: searched, shown, changed, deleted. */
export function ManageList({ id, event }: { id: JIGID; event: ViewerEventName }) {
  const text = useText()
  // Before the jig reports rows the list is empty and the text for no results is shown.
  const [{ rows = [] }, update] = useJigAttr<{ rows?: ManagedRow[] }>(id, event)
  const [search, setSearch] = useState('')
  // Case and outer spaces don't matter: ' Ab ' finds 'cab1'. An empty search is part of every name
  // and so keeps all rows.
  const found = rows.filter(({ name }) => name.toLowerCase().includes(search.trim().toLowerCase()))
  // A message has the action as its key and the row's name as its value, as in { remove: 'P1' }.
  // The name is also the React key, so names must be unique within the rows.
  const send = (message: Partial<ManageMessages>) => update(message)
  // The radio is left out when isCurrent is undefined, not when it is false; a row that is merely
  // not in use still gets one. Fixed rows have no remove button.
  return (
    <div className="tool-panel">
      <Input
        allowClear
        aria-label={text('viewer3d.reference.search')}
        placeholder={text('viewer3d.reference.search')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {!found.length && <span className="reference-none">{text('viewer3d.reference.none')}</span>}
      <ul className="reference-list">
        {found.map(({ name, visible, type, isUnsaved, isCurrent, isFixed }) => (
          <li key={name} data-hidden={!visible || undefined}>
            {isCurrent !== undefined && (
              <Radio
                checked={isCurrent}
                aria-label={text('viewer3d.system.use', { name })}
                title={text('viewer3d.system.use', { name })}
                onChange={() => send({ use: name })}
              />
            )}
            <span className="reference-name" title={name}>
              {name}
              <small>{text(type)}</small>
              {isUnsaved && (
                <button type="button" title={text('viewer3d.reference.save')} onClick={() => send({ save: name })}>
                  {text('viewer3d.reference.notSaved')}
                </button>
              )}
            </span>
            <button
              type="button"
              aria-pressed={visible}
              title={text('viewer3d.reference.show')}
              onClick={() => send({ toggle: name })}
            >
              {visible ? <EyeOutlined aria-hidden /> : <EyeInvisibleOutlined aria-hidden />}
            </button>
            <button type="button" title={text('viewer3d.reference.edit')} onClick={() => send({ edit: name })}>
              <EditOutlined aria-hidden />
            </button>
            {!isFixed && (
              <button type="button" title={text('viewer3d.reference.remove')} onClick={() => send({ remove: name })}>
                <DeleteOutlined aria-hidden />
              </button>
            )}
          </li>
        ))}
      </ul>
    </div>
  )
}
