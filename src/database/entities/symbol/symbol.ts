import { isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { shownName } from '#common/storedNames.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { DbBaseExtract, type DefinitionAttrs } from '../block/definition.ts'

export interface SymbolAttrs extends DefinitionAttrs {
  layers?: ObjectAttrs[]
  textStyles?: ObjectAttrs[]
  dimensionStyles?: ObjectAttrs[]
  description?: string
  /** Its texts are names of the program's own, as the labels of title blocks are. */
  hasStoredNames?: boolean
}

const DYNAMIC_BLOCK = 'ACAD_ENHANCEDBLOCK_EXTRACT_ID'

/** A text as the user reads it; fields keep the names by which they are filled in. */
function inOwnLanguage(record: ObjectAttrs): ObjectAttrs {
  const { delta, format } = record
  if (format) return { ...record, format: shownName(format) }
  if (!delta) return record
  const runs = (JSON.parse(delta) as { insert: string }[]).map((run) => ({ ...run, insert: shownName(run.insert) }))
  return { ...record, delta: JSON.stringify(runs) }
}

/**
 * A block from the server's library. It brings its layers and styles, so that it looks the same in every drawing; inside
 * they go by their names.
 */
export class DbSymbol extends DbBaseExtract<SymbolAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Symbol
  static override readonly drawingAttributeName: string = 'symbols'

  declare textStyles: DbObject[]
  declare private _layers?: Map<string, DbLayer>
  declare private _dimensionStyles?: Map<string, DbObject>

  override beforeSetAttrs(record: SymbolAttrs): SymbolAttrs {
    const filled = super.beforeSetAttrs(record)
    if (!Array.isArray(filled.extracts)) filled.extracts = []
    // Symbols are stored by the server alone, so nobody writes this back.
    if (filled.hasStoredNames) filled.nestedEntities = filled.nestedEntities?.map(inOwnLanguage)
    this.textStyles = [...this.resources(ObjectNameEnum.TextStyle, filled.textStyles).values()]
    return filled
  }

  /** The first of a name counts. */
  private resources(typeName: string, records: ObjectAttrs[] = []): Map<string, DbObject> {
    const made = new Map<string, DbObject>()
    if (!this._drawing.classes.isRegisteredClass(typeName)) return made
    for (const record of records) {
      const { name } = record
      if (!made.has(name)) made.set(name, this._drawing.createTempEntity<DbObject>(typeName, { ...record, id: name }))
    }
    return made
  }

  /** The last of a name counts. */
  getSymbolLayerMap(): Map<string, DbLayer> {
    this._layers ??= new Map(
      (this.attrs.layers ?? []).map((record) => [
        record.name,
        this._drawing.createTempEntity<DbLayer>(ObjectNameEnum.Layer, { ...record, id: record.name }),
      ]),
    )
    return this._layers
  }
  /** What entities inside ask for the layer that they name. */
  getLayerFromParent(layerId: string): DbLayer | undefined {
    return this.getSymbolLayerMap().get(layerId)
  }

  get tempDimensionStyleMap(): Map<string, DbObject> {
    this._dimensionStyles ??= this.resources(ObjectNameEnum.DimensionStyle, this.attrs.dimensionStyles)
    return this._dimensionStyles
  }
  ownTextStyle(id: string): DbObject | undefined {
    return this.textStyles.find((style) => style.id === id)
  }
  ownDimensionStyle(id: string): DbObject | undefined {
    return this.tempDimensionStyleMap.get(id)
  }

  /** Records of texts that can be handed to an object as its own. */
  getAnnosWithTypeName(annos: readonly ObjectAttrs[] = this.attrs.annos ?? [], dyUndefined = false): ObjectAttrs[] {
    return annos.map((record) => ({
      ...structuredClone(record),
      typeName: ObjectNameEnum.Annotation,
      ...(dyUndefined && { dy: undefined }),
    }))
  }
  getVisibleAnnosJson(_flag?: boolean): ObjectAttrs[] {
    return structuredClone(this.attrs.annos ?? []).filter(({ isVisible }) => isVisible !== false)
  }

  protected override get holdsStored(): boolean {
    return false
  }

  // ----- states of a dynamic symbol -----

  private get dynamicBlock(): DefinitionAttrs | undefined {
    const id = this.attrs.customedProps?.[DYNAMIC_BLOCK]
    return id === undefined ? undefined : this.attrs.extracts?.find((record) => record.id === id)
  }

  getDynamicParameters(): any[] {
    const parameters = this.dynamicBlock?.customedProps?.ACAD_ENHANCEDBLOCK
    return parameters ? structuredClone(Object.values(parameters)) : []
  }

  /** Shows the dynamic content, in which references name the drawing's blocks that were made from library symbols. */
  getDynamicEntities(): DbEntity[] {
    const blocks = new Map(
      this._drawing.extracts.map((definition) => [definition.attrs.customedProps?.relateSymbol?.id, definition.selId]),
    )
    const nestedEntities = structuredClone(this.dynamicBlock?.nestedEntities ?? []).map((record) => {
      const { extractId, ...rest } = record
      const own = extractId ? blocks.get(extractId) : undefined
      return own ? { ...rest, extractId: own } : rest
    })
    this.replaceAttrs({ ...this.attrs, nestedEntities }, true)
    this.rebuild()
    return this.entities()
  }

  /** After symbols that this one uses were registered. */
  rebuild(): void {
    this._entities = undefined
    this.clearCaches()
  }

  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    const { customedProps } = this.attrs
    const id = customedProps?.[DYNAMIC_BLOCK]
    const stored = isCid(id) ? createItems.get(id)?.id : undefined
    if (stored) this.replaceAttrs({ ...this.attrs, customedProps: { ...customedProps, [DYNAMIC_BLOCK]: stored } }, true)
  }

  protected override shownAs(): ObjectAttrs {
    return { symbolId: this.selId }
  }
}

export const isDbSymbol = (object: unknown): object is DbSymbol => object instanceof DbSymbol
