import { isCid, isId } from '#common/ids.ts'
import { defaultParams, type ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { lastUsed } from '../lastUsed.ts'
import { BaseDlgJig, type DlgHandle } from './panelJigs.ts'

const isPoint = (value: unknown): boolean => typeof value === 'object' && value !== null && 'x' in value && 'y' in value

/** Values of another time: places mean nothing any more, and objects may be those of another drawing. */
export function withoutStrangers(params: object, drawing: Pick<DbDrawing, 'getObject'>): object {
  const isKnown = (value: unknown) => !(isPoint(value) || ((isId(value) || isCid(value)) && !drawing.getObject(value)))
  const kept = Object.entries(params).filter(([, value]) => [value].flat().every(isKnown))
  return Object.fromEntries(kept)
}

/**
 * Draws with values that a panel shows beside it, and begins with those used last. `fields` is all that a plain panel
 * needs; a command with a panel of its own binds that, and gets the same inputs and answers.
 */
export abstract class ParamsJig<P extends object, D = any> extends BaseDlgJig<D> {
  abstract readonly fields: readonly ParamField<P>[]
  /** The dialog that shows the values. */
  protected readonly panelKey: string = 'paramPanel'
  /** What a panel of its own needs besides the values. */
  protected panelInputs?(): Record<string, unknown>
  protected override readonly hasValuesBeside = true
  private current?: P
  private panel?: DlgHandle

  /** Where the values used last are kept. */
  protected get storageKey(): string {
    return `params.${this.attrs.cmd?.attrs.cmdName}`
  }

  /** There before any panel speaks. */
  get params(): P {
    this.current ??= {
      ...defaultParams(this.fields),
      ...withoutStrangers(lastUsed.get(this.storageKey, {}), this.drawing),
      ...this.attrs.params,
    } as P
    return this.current
  }

  /** Changes that come from the drawing, such as a picked length, show in the panel. */
  changeParams(changes: Partial<P>): void {
    this.take(changes)
    this.panel?.update?.({ params: this.params })
  }

  /** Panels tell all of their values each time. */
  private take(values: Partial<P>): void {
    const before = this.params
    this.current = { ...before, ...values }
    lastUsed.set(this.storageKey, this.current)
    const changed = (Object.keys(values) as (keyof P)[]).filter((key) => values[key] !== before[key])
    const changes = Object.fromEntries(changed.map((key) => [key, values[key]])) as Partial<P>
    this.withSelected(() => this.onParamsChanged(changes))
  }

  /** What is previewed follows the new values; those that differ from before are given. */
  protected onParamsChanged(_changes: Partial<P>): void {
    if (this.isRunning) this.update()
  }

  /** The panel has a button for it. */
  protected onConfirmed?(): void

  override onPrepare(): void {
    const { fields, params, panelKey } = this
    const title = this.title ?? `cmd.${this.attrs.cmd?.attrs.cmdName}`
    this.panel = this.showDlg(panelKey, { title, fields, params, ...this.panelInputs?.() }, (type, data) => {
      if (type === 'change' || type === 'confirm') this.take(data)
      else if (this.isRunning) this.cancel()
      if (type === 'confirm' && this.isRunning) this.onConfirmed?.()
    })
    // They may change before the panel has been fetched.
    this.panel.latest = () => this.params
  }
}
