import type { ParamField } from '#common/program/paramFields.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { loadSymbols, type Major, symbolType } from '#database/library/symbolLibrary.ts'
import { usualScale } from '#database/library/usualScale.ts'
import { majorOf } from '#plugins/shared/makeDevice/majors.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchCmd, type Placed } from '../shared/archCmd.ts'
import { ArchHeldJig } from '../shared/archHeldJig.ts'

interface SymbolParams {
  id: string
}

/** A symbol hangs on the pointer until another one is picked in the panel. */
class SymbolLibraryJig extends ArchHeldJig<SymbolParams> {
  protected readonly layerFunction = LayerTranslateKeyEnum.LVTRY

  private get major(): Major {
    return majorOf(this.attrs.subType)
  }
  get fields(): readonly ParamField<SymbolParams>[] {
    const { major } = this
    return [
      {
        field: 'id',
        message: 'arch.library.symbol',
        kind: 'symbol',
        default: '',
        library: { major, picksFirst: false },
      },
    ]
  }
  protected override get storageKey(): string {
    return `${super.storageKey}.${this.major}`
  }

  /** Nothing is placed before somebody has chosen it. */
  protected override get symbolId(): string | undefined {
    return this.params.id || undefined
  }
  override onPrepare(): void {
    super.onPrepare()
    const { params, drawing } = this
    if (!params.id || drawing.getSymbol(params.id)) return
    const show = () => this.isRunning && this.onParamsChanged({})
    loadSymbols(drawing, [params.id]).then(show, (error) => console.warn('The symbol could not be loaded', error))
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    if (!this.sample()) this.setMessage(this.text('arch.library.choose'))
  }

  protected sample(): Placed | undefined {
    const { drawing, params } = this
    const symbol = drawing.getSymbol(params.id) as DbSymbol | undefined
    if (!symbol) return undefined
    const isFitting = symbol.attrs.symbolType === symbolType.BathFitting
    return {
      ...{
        typeName: ObjectNameEnum.BlockReference,
        symbolId: params.id,
        ...usualScale(symbol, this.major, symbolRatio(this)),
        sz: 1,
      },
      ...(!isFitting && { layerId: drawing.zeroLayer?.selId }),
      nestedEntities: symbol.getAnnosWithTypeName(symbol.getVisibleAnnosJson()),
    }
  }
}

/** Places symbols of the library until it is left. Another discipline that starts it gets the symbols of its own. */
export default class ArchSymbolLibraryCmd extends ArchCmd<Placed[]> {
  protected readonly label = 'ArchSymbolLibraryCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.LVTRY

  override initJig(attrs: this['attrs']) {
    return new SymbolLibraryJig(attrs)
  }
  override onEnd(symbols?: Placed[]): Promise<unknown> | undefined {
    if (!symbols?.length) return undefined
    return this.commit((transaction, layerOf) => {
      for (const { typeName, layerId = layerOf(), ...attrs } of symbols)
        transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), ...attrs, layerId })
    })
  }
}
