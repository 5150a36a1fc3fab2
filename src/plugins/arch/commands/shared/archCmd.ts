import { startAgain } from '#commands/draw/startAgain.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { CommitResult } from '#database/commit/sending/queue.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { _VCH_DIM, queueTextStyle, type TextStyleValues } from '#database/styles/textStyles.ts'
import type { CommandAttrs } from '#editor/ports.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { findLayerIdByFunction, type LayerTranslateKey } from '../../shared/layers.ts'
import { MayjorConfig } from '../../shared/names.ts'

export type { Placed }

/** The layer of a purpose, for the discipline that started the command. It is made when the drawing lacks it. */
export type LayerOf = (purpose?: LayerTranslateKey) => string

/** The style that an object is stored with, for the one that its record names. */
export type StyleOf = (id?: string) => string

/** The text styles that one step needs; a drawing without them gets each of them once. */
export function stylesIn(transaction: BatchRequestTransaction): (wanted: TextStyleValues) => string {
  const known = new Map<string, string>()
  return (wanted) => {
    const id = known.get(wanted.name) ?? queueTextStyle(transaction, wanted).selId
    known.set(wanted.name, id)
    return id
  }
}

/**
 * The base of architecture commands. Started on behalf of another discipline, they draw on the layers of that one; the
 * command that begins again belongs to it too.
 */
export abstract class ArchCmd<D = any> extends BaseCmd<D> {
  /** What undo calls the step. */
  protected abstract readonly label: string
  /** What its objects' layer is for. */
  protected readonly layerFunction?: LayerTranslateKey

  /** For records that belong elsewhere. */
  protected ownLayer?(typeName: string, transaction: BatchRequestTransaction): string | undefined

  /** Of its texts. The first object that needs the style brings it along. */
  protected readonly textStyle?: TextStyleValues

  get origin(): string {
    return this.attrs.subType || MayjorConfig.ARCH
  }

  /** One step, with all that follows from it in walls, pipes and what stands on them. */
  protected commit(
    fill: (transaction: BatchRequestTransaction, layerOf: LayerOf) => void,
    models: readonly DbObject[] = [],
  ): Promise<CommitResult | undefined> {
    const { drawing, origin, layerFunction } = this
    return commitChanges(this, this.label, models, (transaction) => {
      const layerOf: LayerOf = (purpose = layerFunction) =>
        (purpose ? findLayerIdByFunction(purpose, drawing, transaction, origin) : drawing.currentLayer?.selId) ?? ''
      fill(transaction, layerOf)
    })
  }

  /** New objects on the layer of the command, unless they name another. */
  protected place(records: readonly Placed[]): Promise<CommitResult | undefined> {
    const { drawing, textStyle } = this
    return this.commit((transaction, layerOf) => {
      const styleFor = stylesIn(transaction)
      const styleOf: StyleOf = (id) => {
        const shown = id ? drawing.tempTextStyleMap.get(id) : undefined
        return id && !shown ? id : styleFor((shown?.attrs ?? textStyle) as TextStyleValues)
      }
      for (const { typeName, ...attrs } of records)
        transaction.newEntity(typeName, {
          ...newEntityAttrs(drawing),
          layerId: this.ownLayer?.(typeName, transaction) ?? layerOf(),
          ...(textStyle ? this.withStyle(attrs, styleOf) : attrs),
        })
    })
  }

  /** Attributes that name the style of texts. */
  protected readonly styleKeys: readonly string[] = ['textStyleId']
  /** `style` answers for those that are missing, or were made for the preview alone. */
  protected withStyle(attrs: ObjectAttrs, style: StyleOf): ObjectAttrs {
    return { ...attrs, ...Object.fromEntries(this.styleKeys.map((key) => [key, style(attrs[key])])) }
  }

  /** The last point of what is being drawn, before anything that is stored. */
  override undo(): unknown {
    const jig = this.jig as { stepBack?(): boolean } | undefined
    return jig?.stepBack?.() ? undefined : this.editor.undo(true)
  }

  /** Goes on with the next one, without waiting for the server. */
  protected again(committed: Promise<CommitResult | undefined>, attrs: CommandAttrs = {}): void {
    startAgain(this, { subType: this.attrs.subType, ...attrs }, committed)
  }
}

/** Goes on until it is left; what one click places is one step. */
export abstract class PlacingCmd extends ArchCmd<Placed[]> {
  override onEnd(records?: Placed[]): Promise<unknown> | undefined {
    return records?.length ? this.place(records) : undefined
  }
}

/** A mark with texts, then the next one. */
export abstract class MarkCmd extends ArchCmd<Placed> {
  protected override readonly textStyle: TextStyleValues = _VCH_DIM

  override onEnd(mark?: Placed): void {
    if (mark) this.again(this.place([mark]))
  }
}
