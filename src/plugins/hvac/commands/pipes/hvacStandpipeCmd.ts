/*
 * Places standpipes for water, condensate or refrigerant; the kind is chosen in the panel, and the
 * command name only decides which one is preset. For the chosen kind the jig reads code, material
 * and radius from the pipeline setting, asks for a number and builds the refrigerant label. The
 * command then provides the layers of symbol and label and the text style, all through the
 * transaction it is given.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import type { IsWall, WallBeside } from '#plugins/shared/placing/besideWalls.ts'
import { nextStandpipeNumber } from '#plugins/shared/standpipe/finding.ts'
import { placingFields } from '#plugins/shared/standpipe/placingFields.ts'
import { StandpipeCmd, type StandpipeLooks } from '#plugins/shared/standpipe/standpipeCmd.ts'
import { StandpipeJig, type StandpipeParams, type StandpipeSetting } from '#plugins/shared/standpipe/standpipeJig.ts'
import { smallCircle } from '#plugins/shared/standpipe/style.ts'
import { DbWall } from '../../../arch/objects/wall/wall.ts'
import {
  HvacType,
  DlgKeyEnum,
  diameterOptions,
  PipelineLayerCategories,
  PiplelineSmallCategories,
} from '../../names.ts'
import { refrigerantText } from '../../objects/pipes/standpipe.ts'
import { getPipelineProps, pipeLayerId } from '../../settings/pipelineSetting.ts'
import { hvacOptions } from '../../settings/translated.ts'
import { isRefrigerant, refrigerantSizes } from './refrigerantSizes.ts'

type Params = StandpipeParams & { liquidPipe: number; gasPipe: number }
const { CONDENSATE_WATER, COLD_WATER_SUPPLY } = PiplelineSmallCategories

/**
 * The diameter and the two refrigerant sizes both depend on `isRefrigerant` of `pipeType`, one
 * negated, so exactly one of the two groups applies at a time.
 */
const fieldsFrom = (kind: string): readonly ParamField<Params>[] => [
  {
    ...{ field: 'pipeType', message: 'hvac.setting.kind', kind: 'select', default: kind },
    options: hvacOptions(PiplelineSmallCategories),
  },
  { field: 'number', message: 'standpipe.number', kind: 'text', default: '1' },
  {
    ...{ field: 'diameter', message: 'standpipe.diameter', kind: 'select', default: 50 },
    ...{ options: diameterOptions.map((value) => ({ value })), when: ({ pipeType }) => !isRefrigerant(pipeType) },
  },
  ...(refrigerantSizes('pipeType') as ParamField<Params>[]),
  ...(placingFields as readonly ParamField<Params>[]),
]

const textStyle = {
  ...{ name: '_VHVAC_SERIAL', fileName: 'simplex.shx', bigFontFileName: 'hztxt.shx', textSize: 4, widthFactor: 0.8 },
  ...{ obliquingAngle: 0, current: false, standard: false },
}

class HvacStandpipeJig extends StandpipeJig {
  /**
   * Only the condensate command presets condensate; under another name, or without a command, the
   * choice begins with cold water supply.
   */
  readonly fields = fieldsFrom(
    this.attrs.cmd?.attrs.cmdName === DlgKeyEnum.CONDENSATE_STANDPIPE ? CONDENSATE_WATER : COLD_WATER_SUPPLY,
  ) as readonly ParamField<StandpipeParams>[]
  protected override readonly panelKey: string = 'hvacPipePanel'
  protected readonly standpipeType = HvacType.HVAC_STANDPIPE
  /**
   * Gives the shared placing code its test for walls: instances of `DbWall` and of its subclasses
   * pass.
   */
  protected readonly isWall: IsWall = (entity: DbEntity): entity is WallBeside => entity instanceof DbWall

  protected getSettingByPipeType(pipeType: string): StandpipeSetting {
    // A kind without a setting still gets a look: no code, no material, the single style and a
    // radius of 1.5. The defaults replace only `undefined`, so an empty text or a 0 in the setting
    // is kept.
    const {
      dimCode = '',
      pipeMaterial: material = '',
      verticalPipeStyle = 'single',
      verticalRadius: radius = 1.5,
    } = getPipelineProps(pipeType, this.drawing) ?? {}
    return { dimCode, look: { material, radius, radiusOfSmallCircle: smallCircle(verticalPipeStyle, radius) } }
  }
  protected firstNumber(pipeType: string): string {
    return nextStandpipeNumber(this.drawing, { standpipeType: this.standpipeType, system: pipeType })
  }
  protected override sizeOf(params: StandpipeParams): object {
    const { liquidPipe, gasPipe, pipeType } = params as Params
    // The parameters can still hold both sizes when the kind is water. Leaving them out here keeps
    // them from the label too, since `getDimensionText` builds its text from this result.
    return isRefrigerant(pipeType) ? { liquidPipe, gasPipe } : {}
  }
  protected override getDimensionText(): string | undefined {
    return refrigerantText(this.sizeOf(this.params))
  }
}

export default class HvacStandpipeCmd extends StandpipeCmd {
  protected readonly standpipeType = HvacType.HVAC_STANDPIPE

  override initJig(attrs: this['attrs']) {
    return new HvacStandpipeJig(attrs)
  }
  protected looksOf(pipeType: string, transaction: BatchRequestTransaction): StandpipeLooks {
    return {
      layerId: pipeLayerId(pipeType, transaction, PipelineLayerCategories.STANDPIPE),
      labelLayerId: pipeLayerId(pipeType, transaction, PipelineLayerCategories.DIMENSION),
      textStyleId: queueTextStyle(transaction, textStyle).selId,
    }
  }
}
