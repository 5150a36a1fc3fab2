/*
 * Fits the multileader styles of a drawing to the general `StyleManager`. The `kind` object tells
 * that manager how to list, read, store and draw a style, with the writing done by the services in
 * `mleaderStyles.ts`, and `Form` supplies the fields. On opening, an effect sees to it that the
 * drawing has a current style.
 */
import { useEffect, useMemo } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbMLeaderStyle, LeaderInfo } from '#database/entities/mleader/style.ts'
import * as services from '#database/styles/mleaderStyles.ts'
import { useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { StyleFields } from '../styles/StyleFields.tsx'
import { type StyleFormProps, type StyleKind, StyleManager } from '../styles/StyleManager.tsx'
import { leaderControls, leaderFields } from './fields.ts'
import { getMleaderPreview } from './leaderPreview.ts'
import './leaderStyles.css'

/**
 * The sections of the form follow the order of the keys in `leaderControls`.
 */
const groups = Object.keys(leaderControls) as (keyof LeaderInfo)[]

function Form({ values, onChange, disabled }: StyleFormProps<LeaderInfo>) {
  const text = useText()
  const change = (path: string, value: unknown) => {
    // The path is the group and the field joined by a dot: 'a.b' changes field `b` of group `a`.
    const [group, name] = path.split('.') as [keyof LeaderInfo, string]
    // Passes the whole group with one field replaced, since a group holding the new field alone
    // would lose its neighbours. Other groups are left out of the change.
    onChange({ [group]: { ...values[group], [name]: value } })
  }
  return (
    <div className="leader-style">
      {groups.map((group) => (
        <section key={group}>
          <h4>{text(`leaderStyle.${group}`)}</h4>
          <StyleFields fields={leaderFields(group, values)} disabled={disabled} onChange={change} />
        </section>
      ))}
    </div>
  )
}

/** The multileader styles of a drawing. */
export default function LeaderStyleManager({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  // Memoised so that the manager gets the same object at each render until the drawing or the view
  // changes.
  const kind = useMemo(
    (): StyleKind<DbMLeaderStyle, LeaderInfo> => ({
      titleIntlId: 'cmd.mleaderStyleManager',
      // A function, so the styles are read from the drawing at each call and not frozen when
      // `kind` is built.
      list: () => drawing.mLeaderStyles as DbMLeaderStyle[],
      changed: drawing.events.onMleaderStyleUpdate,
      valuesOf: (style) => style.getMLeaderAllInfo(),
      save: (style, leaderInfo) => services.modifyMLeaderStyle(drawing, view, style, { leaderInfo }),
      create: (name, leaderInfo) => {
        // A style made here is marked current from the start.
        const record = { name, leaderInfo, current: true, standard: false }
        return services.newBuildMLeaderStyle(drawing, view, undefined, record)
      },
      rename: (style, name) => services.modifyMLeaderStyle(drawing, view, style, { name }),
      remove: (style) => services.deleteMLeaderStyle(drawing, view, style),
      setCurrent: (style) => services.makeMLeaderStyleCurrent(drawing, view, style),
      picture: (values) => getMleaderPreview(drawing, values),
      Form,
    }),
    [drawing, view],
  )
  useEffect(() => {
    // Three cases: no style found, so a default is created; one found without the `current` mark,
    // so it is marked; one already marked, so nothing is written. The results are not awaited.
    const current = services.findCurrentMLeaderStyle(drawing)
    if (!current) void services.createDefaultMLeaderStyle(drawing, view)
    else if (!current.attrs.current) void services.makeMLeaderStyleCurrent(drawing, view, current)
  }, [drawing, view])
  return <StyleManager dialog={dialog} drawing={drawing} kind={kind} width={760} />
}
