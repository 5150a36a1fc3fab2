/*
 * Creates dimension chains from picked points, adds points to them, and sets how texts without
 * room are placed. A new chain passes from the jig to a commit that fills in missing styles, ties
 * the dimensions to what was picked and stores them as one entity. The rule for narrow texts lives
 * in the drawing's architecture setting: one command steps it forward, and another reads it to
 * rearrange the texts of chosen chains.
 */
import { nameChain, type NewChain, tiedItems } from '#commands/dimension/continue/chainTies.ts'
import { ContinueDimensionJig } from '#commands/dimension/continue/continueDimensionJig.ts'
import UpdateContinueDimensionCmd from '#commands/dimension/continue/updateContinueDimensionCmd.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { SelectionJig } from '#commands/framework/stages/selectThenActJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { EditionType } from '#database/entities/dimension/continued/chain.ts'
import { layerStandardManager } from '#database/layers/standards.ts'
import { queueArchDimensionStyle } from '#database/styles/archDimensions.ts'
import { DbAxisNetDimension, isDbAxisNetDimension } from '../../objects/annotation/axisNet/axisNetDimension.ts'
import { DimensionMarkingType, getArchSetting, setArchSetting } from '../../shared/archSettings.ts'
import { getLayerIdFromMajor, LayerTailEnum } from '../../shared/layers.ts'
import { MayjorConfig } from '../../shared/names.ts'
import { ArchCmd } from '../shared/archCmd.ts'

/** A chain through points that are picked one after another. The sub-type may name a discipline behind "_". */
export class PointWiseDimensionCmd extends ArchCmd<NewChain> {
  protected readonly label = 'PointWiseDimensionCmd'

  override get origin(): string {
    // For example, "a_wsd" gives "wsd", while "a" or no sub-type at all falls back to the
    // architecture discipline.
    return String(this.attrs.subType ?? '').split('_')[1] ?? MayjorConfig.ARCH
  }
  override initJig(attrs: this['attrs']) {
    // The jig gets just the part before "_"; the discipline matters only for the style and the
    // layer at the end.
    const [kind] = String(attrs.subType ?? '').split('_')
    return new ContinueDimensionJig({ ...attrs, subType: kind, editionType: EditionType.ARCH })
  }
  override undo(): void {
    // Takes back a step within the jig while points are being picked; without a jig, or with one
    // that has no undo, nothing happens.
    this.jig?.undo?.()
  }
  override onEnd(made?: NewChain): Promise<unknown> | undefined {
    if (!made) return undefined
    // The picks are needed to tie the dimensions, but they are not stored with the chain's
    // properties.
    const { picks, ...props } = made
    return this.commit((transaction) => {
      const lacksStyle = props.alignedDimensions.some(({ styleId }) => !styleId)
      const { queueDimensionStyle = queueArchDimensionStyle } =
        layerStandardManager.dispatcherOf(this.drawing, this.origin) ?? {}
      // A style is queued only if some dimension lacks one, so a chain that is fully styled adds
      // none to the transaction.
      const own = lacksStyle ? queueDimensionStyle(transaction).selId : undefined
      const styled = props.alignedDimensions.map((item) => ({ ...item, styleId: item.styleId ?? own }))
      const alignedDimensions = tiedItems(this, styled, picks)
      const chain = transaction.newEntity(ObjectNameEnum.AxisNetDimension, {
        ...newEntityAttrs(this.drawing),
        layerId: getLayerIdFromMajor(transaction, this.origin, LayerTailEnum.DIM),
        customedProps: { ...props, alignedDimensions },
      })
      // This has to follow the creation of the chain, since it takes the new entity together with
      // its tied dimensions.
      nameChain(transaction, chain, alignedDimensions)
    })
  }
}

/** Begins with the chain that is selected, or was clicked twice. */
export class AddPointWiseDimensionCmd extends UpdateContinueDimensionCmd {
  override initJig(attrs: this['attrs']) {
    // An entity passed in comes before the selection, of which only the first entity is looked at.
    // If it isn't a chain of this type, the attributes go on unchanged.
    const chain = attrs.entity ?? this.drawing.selectSet.data[0]
    return super.initJig(isDbAxisNetDimension(chain) ? { ...attrs, entityId: chain.selId } : attrs)
  }
}

const { SELF_ADJUSTING_OFF, UP_ADJUST, DOWN_ADJUST } = DimensionMarkingType
/**
 * A closed circle: off, up, down, and off again.
 */
const following: Readonly<Record<string, DimensionMarkingType>> = {
  [SELF_ADJUSTING_OFF]: UP_ADJUST,
  [UP_ADJUST]: DOWN_ADJUST,
  [DOWN_ADJUST]: SELF_ADJUSTING_OFF,
}

/** Where texts of chains go that have no room; the next of three rules. */
export class SelfAdjustCmd extends ArchCmd {
  protected readonly label = 'SelfAdjustCmd'

  override onEnd(): void {
    const setting = getArchSetting(this.drawing)
    // A sub-type stands for the current rule, not for the wanted one: given the rule for up, the
    // command sets down. A missing or unknown rule leads to up.
    const shown = this.attrs.subType ?? setting.properties.pointWiseDimensionMarkingType
    const pointWiseDimensionMarkingType = following[shown ?? ''] ?? UP_ADJUST
    void this.commit(
      (transaction) => {
        setting.replaceAttrs({ ...setting.attrs, properties: { ...setting.properties, pointWiseDimensionMarkingType } })
        setArchSetting(setting, transaction)
      },
      [setting],
    )
  }
}

class SizeSelfAdjustmentJig extends SelectionJig {
  readonly operation = 'edit'
  override canOperate(entity: DbEntity): boolean {
    return isDbAxisNetDimension(entity)
  }
}

/** Moves texts without room out of each other's way, in the chains that are chosen. */
export class SizeSelfAdjustmentCmd extends ArchCmd<{ entities: DbEntity[] }> {
  protected readonly label = 'SizeSelfAdjustmentCmd'

  override initJig(attrs: this['attrs']) {
    return new SizeSelfAdjustmentJig(attrs)
  }
  override onEnd(data?: { entities: DbEntity[] }): Promise<unknown> | undefined {
    const chains = data?.entities.filter(isDbAxisNetDimension)
    this.drawing.selectSet.reset()
    // The selection is cleared even when no chain was chosen; in that case nothing is committed.
    if (!chains?.length) return undefined
    // Only the rule for down puts texts below. Up is used for everything else, also while
    // self-adjusting is off.
    const isBelow = getArchSetting(this.drawing).properties.pointWiseDimensionMarkingType === DOWN_ADJUST
    return this.commit((transaction) => {
      for (const chain of chains) {
        // The call below writes the new text positions into the items it is given, so it gets
        // copies; replaceAttrs then hands them to the chain.
        const items = chain.customedProps.alignedDimensions.map((item) => ({ ...item }))
        DbAxisNetDimension.updateDimensionsTextPt(items, this.drawing, chain, isBelow ? DOWN_ADJUST : UP_ADJUST)
        chain.replaceAttrs({ ...chain.attrs, customedProps: { ...chain.customedProps, alignedDimensions: items } })
        transaction.updateEntity(chain)
      }
    }, chains)
  }
}
