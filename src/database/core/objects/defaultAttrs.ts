/*
 * Keeps the current drawing defaults in memory and tells listeners when one changes. Setters store
 * the value before they dispatch, so a listener that reads it back gets the new one.
 */
import { EventManager } from '#common/events.ts'

/** Colour, line type and line weight that commands give to what they draw. */
export class DbDefaultAttrsManager {
  readonly events = {
    onColorChange: new EventManager<[string]>(),
    onLineTypeChange: new EventManager<[string]>(),
    onLineWeightChange: new EventManager<[number]>(),
  }
  private color = 'ByLayer'
  private lineType = 'ByLayer'
  /**
   * By layer, as in the line weight mappings.
   */
  private lineWeight = -1

  getDefaultAttrs() {
    // A new object for each call: changing it leaves the defaults alone.
    return { color: this.color, lineType: this.lineType, lineWeight: this.lineWeight }
  }
  getDefaultColor(): string {
    return this.color
  }
  setDefaultColor(value: string): void {
    // Setting the same value again is silent, here and in the other setters.
    if (value === this.color) return
    this.color = value
    this.events.onColorChange.dispatch(value)
  }
  getDefaultLineType(): string {
    return this.lineType
  }
  setDefaultLineType(value: string): void {
    if (value === this.lineType) return
    this.lineType = value
    this.events.onLineTypeChange.dispatch(value)
  }
  getDefaultLineWeight(): number {
    return this.lineWeight
  }
  setDefaultLineWeight(value: number): void {
    if (value === this.lineWeight) return
    this.lineWeight = value
    this.events.onLineWeightChange.dispatch(value)
  }
}
