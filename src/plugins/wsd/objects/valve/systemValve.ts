/*
 * Places a symbol in a system diagram where pipes end, with a gap as wide as the symbol. The pipes
 * are listed in connectPipeIds; pipeId repeats the first of them and stands in for the list when
 * that is empty. Whenever the lines are set, setLines brings pipeId and the elevation into step
 * with the first line.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { WaterType } from '../../names.ts'
import { heightField, symbolField } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'
import { folderOf } from './symbols.ts'

export interface SystemValveProps {
  /** Metres. */
  elevation: number
  /** The first of the pipes that end at it. */
  pipeId: string
  connectPipeIds: string[]
  scale: number
}

const fields: readonly ParamField<SystemValveProps & { symbolId: string }>[] = [
  heightField,
  { field: 'scale', message: 'word.scale', kind: 'number', default: 100, min: 1, max: 10_000 },
]

/** A valve or a fitting of a system diagram. Its pipe ends on both sides of it, and is one again without it. */
export class DbSystemValve extends DbSymbolDevice {
  static override readonly typeName: string = WaterType.SYSTEM_VALVE
  static override readonly lineField = 'connectPipeIds[]'
  /**
   * Both fields hold ids of pipes, so both are declared as references, though lineField names just
   * the list.
   */
  static override readonly refs: readonly RefPath[] = [...lineRefs('connectPipeIds[]'), ...lineRefs('pipeId')]
  static override readonly defaultProps: object = { elevation: 0, pipeId: '', connectPipeIds: [], scale: 100 }
  /**
   * Worked out on each read, because the folder offered for the symbol depends on the symbol it
   * has now. One whose folder is unknown falls back to "给水附件".
   */
  get fields(): readonly ParamField<any>[] {
    return [...fields, symbolField('wsd', folderOf(this.attrs.symbolId, this._drawing) ?? '给水附件')]
  }

  override isLikePillar(): boolean {
    return false
  }
  override get isParting(): boolean {
    return true
  }
  override gapOn(): number {
    return this.symbolWidth
  }

  /** Older records name one pipe alone. */
  override get lineIds(): readonly string[] {
    // The list wins as soon as it has an entry. An empty pipeId gives an empty list, not a list
    // with an empty id in it.
    const { pipeId } = this.customedProps as SystemValveProps
    return super.lineIds.length || !pipeId ? super.lineIds : [pipeId]
  }
  /** It keeps to the height of its pipe. */
  override setLines(lines: readonly (ConnectionLine & { heightAt?(point: Point): number })[]): void {
    super.setLines(lines)
    const { pipeId: former, elevation: height } = this.customedProps as SystemValveProps
    // Without lines the id is cleared, while the elevation below stays as it was.
    const pipeId = lines[0]?.selId ?? ''
    // A line that can't tell its height leaves the former one in place; a height of 0 is taken
    // over as a real one.
    const elevation = lines[0]?.heightAt?.(this.position) ?? height
    // Leaves attrs the same object when nothing differs, so no needless change is made.
    if (pipeId === former && elevation === height) return
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, pipeId, elevation } })
  }
}

export const isDbSystemValve = (object: unknown): object is DbSystemValve => object instanceof DbSystemValve
