import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { findSymbolByName, loadSymbols } from '#database/library/symbolLibrary.ts'
import { meetingOfLeaves } from '../../objects/opening/leaves.ts'
import { isBay } from '../../objects/opening/openingProps.ts'
import { ArchType } from '../../shared/names.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { isBuiltOfLeaves, type OpeningSettings, specialOf, symbolOf, widthInWall, widthOf } from './openingSettings.ts'

const usual = { doorSymbol: '单扇平开门(全开无门厚)', windowSymbol: '四线表示' } as const
/** The answer to what is missing while that is on its way. */
export const SYMBOL_COMING = 'tips.symbolLoading'
export type SymbolField = keyof typeof usual
const kindOf = { doorSymbol: doorWindowTypes.door, windowSymbol: doorWindowTypes.window } as const

/** The symbols of new openings: those that were chosen, and until they are there what the drawing has. */
export class OpeningSymbols {
  private readonly substitutes: Partial<Record<SymbolField, string>> = {}
  /** How many are on their way. */
  private coming = 0

  constructor(private readonly drawing: DbDrawing) {}

  /** Brings the wanted symbol, or the usual one when there is none. Answers its identifier. */
  async bring(field: SymbolField, wanted: string): Promise<string | undefined> {
    const { drawing } = this
    if (drawing.getSymbol(wanted)) {
      this.substitutes[field] = wanted
      return wanted
    }
    const alike = drawing
      .getModelsByTypeName(ArchType.DOOR_WINDOW)
      .find(({ attrs }) => attrs.customedProps.name === kindOf[field] && drawing.getSymbol(attrs.symbolId))
    this.substitutes[field] = alike?.attrs.symbolId
    // Nobody is told what they know.
    if (globalThis.navigator?.onLine === false) return undefined
    this.coming++
    try {
      if (wanted) await loadSymbols(drawing, [wanted])
      const found = drawing.getSymbol(wanted) ? wanted : await findSymbolByName(drawing, usual[field])
      this.substitutes[field] = found
      return found
    } catch (error) {
      console.warn('The symbol has to wait for the connection', error)
      return undefined
    } finally {
      this.coming--
    }
  }

  /** One that the drawing has; nothing when there is none yet. */
  loaded(field: SymbolField, wanted = ''): string {
    return this.drawing.getSymbol(wanted) ? wanted : (this.substitutes[field] ?? '')
  }
  /** With symbols that the drawing has. */
  known(settings: OpeningSettings): OpeningSettings {
    const loaded = (field: SymbolField) => this.loaded(field, settings[field])
    return { ...settings, doorSymbol: loaded('doorSymbol'), windowSymbol: loaded('windowSymbol') }
  }

  /** Why such an opening can't be drawn, as a message. */
  missingFor(settings: OpeningSettings): string | undefined {
    const special = specialOf(settings)
    if (!(widthInWall(special, widthOf(settings)) > 0)) return 'arch.opening.tooNarrow'
    if (isBay(special) || settings.kind === doorWindowTypes.hole) return undefined
    const symbol = this.drawing.getSymbol(symbolOf(settings)) as DbSymbol | undefined
    if (!symbol) return this.coming ? SYMBOL_COMING : 'arch.opening.noSymbol'
    return isBuiltOfLeaves(special) && !meetingOfLeaves(symbol.entities()) ? 'arch.opening.needsTwoLeaves' : undefined
  }
}
