/*
 * Lets the user choose pattern, colours, angle and scale for a hatch command in a floating panel.
 * What it shows comes from the shared HatchPanelState and is read again whenever that state
 * reports a change. An edit takes two ways at once: it is merged into the state, which redraws the
 * panel, and the changed part alone is answered to the command. The list of patterns is worked out
 * from the drawing and again after each completed commit, because own patterns can come and go
 * while the panel is open.
 */
import { AimOutlined } from '@ant-design/icons'
import { Button, Checkbox, Segmented } from 'antd'
import { type KeyboardEvent, type MouseEvent, useMemo, useState } from 'react'
import { normalizeDegrees, toDegree, toRadian } from '#common/numbers/angles.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { SOLID, withPattern } from '#commands/draw/hatch/settings.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbHatchPattern } from '#database/entities/hatch/hatchPattern.ts'
import { getPattern, patternNames } from '#database/entities/hatch/patterns.ts'
import { useEditor, useEventCount, useEventValue, useKit, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { NumberInput } from '../kit/fields/NumberInput.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { ColorChoice } from './ColorChoice.tsx'
import './hatchPanel.css'
import type { HatchPanelState } from './hatchPanelUI.ts'
import { deletePattern, ownPatterns } from './ownPatterns.ts'
import { fitted, patternPath, PICTURE_SIZE } from './patternPicture.ts'

/**
 * Four decimals hide the noise of converting between radians and degrees: 30.000000000000004 is
 * shown as 30.
 */
const rounded = (value: number) => Math.round(value * 1e4) / 1e4

/** Enter confirms the command after a click on a button, instead of clicking it again. */
const leaveFocus = (event: MouseEvent) =>
  (event.target as HTMLElement).closest('button, .ant-checkbox-wrapper') && event.preventDefault()
/**
 * Gives up the focus of the field in which Enter was pressed, so that later keys no longer go to
 * it.
 */
const blur = ({ target }: KeyboardEvent) => (target as HTMLElement).blur()

/**
 * One entry of the pattern list. Name and id together form its React key, so an own pattern may
 * share its name with a predefined one.
 */
interface Choice {
  name: string
  /**
   * The selId of an own pattern. It is empty for solid and predefined ones, and this emptiness is
   * what tells the two kinds apart below.
   */
  id: string
  /**
   * Missing only for solid, which is drawn as a filled square. An empty path still counts as a
   * path and leaves the picture blank.
   */
  path?: string
}

/** Those of the program, and those that somebody made for this drawing. */
type PatternType = 'predefined' | 'own'

/**
 * Solid comes first, then the own patterns, then the predefined ones. Own patterns may have any
 * size and are scaled to the picture by fitted, while predefined ones are drawn at the size they
 * have.
 */
const choicesOf = (drawing: DbDrawing): Choice[] => [
  { name: SOLID, id: '' },
  ...ownPatterns(drawing).map((pattern) => ({
    name: pattern.attrs.name,
    id: pattern.selId,
    path: patternPath(fitted(pattern.getPatternLinesData())),
  })),
  ...patternNames.map((name) => ({ name, id: '', path: patternPath(getPattern(name) ?? []) })),
]

/** Pattern, colours, angle and scale of the hatch that is being made or changed; everything shows at once. */
export default function HatchPanel({ dialog, state }: DialogContentProps<{ state: HatchPanelState }>) {
  const text = useText()
  // The state replaces its content object on every update, so these values belong to one render
  // and are not changed underneath it.
  const { settings, drawing, isEditing } = useEventValue(state.changed, () => state.content)
  const { dialogs } = useKit()
  const view = useEditor()?.drawingView
  // Serves only to renew the list below. A commit leaves the drawing the same object, so without
  // this count a deleted pattern would stay in the memoized list.
  const commits = useEventCount(drawing.events.onCompleteCommit)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the patterns of a drawing change in place
  const choices = useMemo(() => choicesOf(drawing), [drawing, commits])
  // The settings decide the tab only when the panel is first shown; afterwards it moves by the
  // user's click alone.
  const [type, setType] = useState<PatternType>(settings.hatchPatternId ? 'own' : 'predefined')
  // Without own patterns the switch is hidden and the whole list is shown whatever the type is. So
  // the list does not turn empty when the last own pattern is deleted while the 'own' tab is open.
  const hasOwn = choices.some(({ id }) => id)
  // The panel needs the complete settings, the command only the difference. For a new colour the
  // state gets all settings with that colour replaced, and the command gets just { color }.
  const change = (changes: Partial<typeof settings>) => {
    state.update({ settings: { ...settings, ...changes } })
    state.answer(changes)
  }
  // An identifier takes precedence, so a predefined pattern with the same name is not marked along
  // with the own one. Without an identifier the name alone decides.
  const isChosen = ({ id, name }: Choice) =>
    settings.hatchPatternId ? id === settings.hatchPatternId : name === settings.patternName
  // An own pattern could also bear the name of the solid one, hence the second condition. Angle,
  // scale and origin are disabled for a solid fill.
  const isSolid = settings.patternName === SOLID && !settings.hatchPatternId
  // Undefined while a solid or predefined pattern is chosen, which also disables the delete
  // button.
  const own = ownPatterns(drawing).find(({ selId }) => selId === settings.hatchPatternId)

  // Deletes an own pattern, or explains in a dialog that a hatch still uses it. After a deletion
  // the settings go back to solid, as they would otherwise still name the pattern that is gone.
  const remove = (pattern: DbHatchPattern) => {
    // The deletion is committed through the view, so without an editor nothing is tried.
    if (!view) return
    if (deletePattern(drawing, view, pattern)) change(withPattern(settings, { name: SOLID, id: '' }, drawing))
    else
      dialogs.showDialog('alert-dialog', {
        title: pattern.attrs.name,
        message: text('noun.customizationHatchPattern.cannotBeDeleted'),
      })
  }
  // Solid has an empty id and is therefore listed under 'predefined'. An emptied number field
  // reports null and changes nothing, and a scale must also be above zero. The step of the scale
  // is a tenth of its value, so 25 moves by 2.5; for 0.0002 the tenth rounds to 0 and the lower
  // bound of 0.0001 applies. The origin button answers pickMode directly, without touching the
  // settings shown here.
  return (
    <DraggablePanel
      dialog={dialog}
      title={text(isEditing ? 'cmd.hatchEdit' : 'cmd.insertHatch')}
      left={16}
      top={60}
      width={264}
      saveOptions={{ key: 'hatchPanel', position: true }}
    >
      <div role="presentation" onMouseDown={leaveFocus}>
        {hasOwn && (
          <div className="hatch-kinds">
            <Segmented<PatternType>
              size="small"
              value={type}
              options={(['predefined', 'own'] as const).map((value) => ({ value, label: text(`hatchPanel.${value}`) }))}
              onChange={setType}
            />
            <Button
              size="small"
              type="text"
              disabled={!own || type !== 'own'}
              title={text('hatchPanel.delete')}
              aria-label={text('hatchPanel.delete')}
              icon={<Icon name="destroy" size={16} />}
              onClick={() => own && remove(own)}
            />
          </div>
        )}
        <div className="hatch-patterns dark" role="listbox" aria-label={text('noun.property.pattern')}>
          {(hasOwn ? choices.filter(({ id }) => Boolean(id) === (type === 'own')) : choices).map((choice) => (
            <button
              key={`${choice.id} ${choice.name}`}
              type="button"
              role="option"
              aria-selected={isChosen(choice)}
              title={choice.name === SOLID ? text('hatchPanel.solid') : choice.name}
              onClick={() => change(withPattern(settings, choice, drawing))}
            >
              <svg viewBox={`0 0 ${PICTURE_SIZE} ${PICTURE_SIZE}`} aria-hidden="true">
                {choice.path === undefined ? (
                  <rect width={PICTURE_SIZE} height={PICTURE_SIZE} fill="currentColor" />
                ) : (
                  <path d={choice.path} />
                )}
              </svg>
            </button>
          ))}
        </div>
        <div className="hatch-fields">
          <span>{text('hatchPanel.color')}</span>
          <ColorChoice
            label={text('hatchPanel.color')}
            first={DEFAULT_COLOR.byLayer}
            value={settings.color}
            onChange={(color) => change({ color })}
          />
          <span>{text('noun.property.backgroundColor')}</span>
          <ColorChoice
            label={text('noun.property.backgroundColor')}
            first={DEFAULT_COLOR.none}
            value={settings.backgroundColor}
            onChange={(backgroundColor) => change({ backgroundColor })}
          />
          <label htmlFor="hatch-angle">{text('hatchPanel.angle')}</label>
          <NumberInput
            id="hatch-angle"
            onPressEnter={blur}
            size="small"
            step={15}
            suffix="°"
            disabled={isSolid}
            value={rounded(normalizeDegrees(toDegree(settings.patternAngle)))}
            onChange={(angle) => angle !== null && change({ patternAngle: toRadian(angle) })}
          />
          <label htmlFor="hatch-scale">{text('word.scale')}</label>
          <NumberInput
            id="hatch-scale"
            onPressEnter={blur}
            size="small"
            step={Math.max(rounded(settings.patternScale / 10), 1e-4)}
            disabled={isSolid}
            value={rounded(settings.patternScale)}
            onChange={(scale) => scale !== null && scale > 0 && change({ patternScale: scale })}
          />
        </div>
        <div className="hatch-actions">
          <Button
            size="small"
            icon={<AimOutlined aria-hidden />}
            disabled={isSolid}
            onClick={() => state.answer({ pickMode: true })}
          >
            {text('cmd.hatch.origin')}
          </Button>
          <Checkbox checked={settings.associative} onChange={(e) => change({ associative: e.target.checked })}>
            {text('noun.property.associative')}
          </Checkbox>
        </div>
      </div>
    </DraggablePanel>
  )
}
