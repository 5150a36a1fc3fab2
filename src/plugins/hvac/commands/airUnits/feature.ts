/*
 * Registers what the editor needs for air handling units: the commands that place and change them,
 * their panel, tool, menu entry, icon and texts. The commands and the panel are imported through
 * functions, so their modules load only when asked for. Command, tool, context menu and icon are
 * tied together by the same key.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { hvacTool } from '../../menu/bar.ts'
import { HvacType, DlgKeyEnum, WsdDlgKeyEnum } from '../../names.ts'

/**
 * DlgKeyEnum.AirDuct is the key of the air unit command here, whatever its name suggests, so it
 * has to change in all these places at once. Some texts depend on other modules: the ends of
 * 'hvac.airUnit.elevation' and 'hvac.airUnit.topview' are the option values from which lookFields
 * builds the message keys, and the 30 in 'hvac.airUnit.maxUnits30' is written out and has to agree
 * with MOST_SECTIONS.
 */
export default feature({
  commands: [
    { name: DlgKeyEnum.AirDuct, keys: ['KQJZ'], cmd: modelCmd(() => import('./airUnitCmd.ts')) },
    {
      name: 'updateAirUnit',
      cmd: lazyCmd(() => import('./updateAirUnitCmd.ts')),
      spec: { edits: [HvacType.AIR_UNIT] },
      internal: true,
    },
  ],
  panels: { [WsdDlgKeyEnum.AIR_UNIT_PANEL]: () => import('./AirUnitPanel.tsx') },
  tools: [hvacTool('units', DlgKeyEnum.AirDuct)],
  contextMenu: { [HvacType.AIR_UNIT]: [DlgKeyEnum.AirDuct] },
  icons: { [DlgKeyEnum.AirDuct]: 'M2 6h20v12H2zM9 6v12M15 6v12M9 18l6-12M18.5 9.5a2.5 2.5 0 1 0 .01 0' },
  messages: {
    'cmd.airUnit': { en: 'Air handling unit', cn: '空气机组', tw: '空氣機組', ru: 'Приточная установка' },
    'cmd.updateAirUnit': {
      en: 'Air handling unit',
      cn: '修改空气机组',
      tw: '修改空氣機組',
      ru: 'Приточная установка',
    },
    'hvac.airUnit.view': { en: 'View', cn: '视图', tw: '視圖', ru: 'Вид' },
    'hvac.airUnit.elevation': { en: 'From the side', cn: '立面图', tw: '立面圖', ru: 'Сбоку' },
    'hvac.airUnit.topview': { en: 'From above', cn: '俯视图', tw: '俯視圖', ru: 'Сверху' },
    'hvac.airUnit.simple': { en: 'Boxes with names', cn: '简单', tw: '簡單', ru: 'Блоки с названиями' },
    'hvac.airUnit.detailed': { en: 'Symbols', cn: '详细', tw: '詳細', ru: 'Условные знаки' },
    'hvac.airUnit.showSize': { en: 'Dimensions', cn: '标注尺寸', tw: '標註尺寸', ru: 'Размеры' },
    'hvac.airUnit.showDescription': { en: 'Text beside it', cn: '文字说明', tw: '文字說明', ru: 'Надпись рядом' },
    'hvac.airUnit.add': { en: 'Add section', cn: '添加', tw: '新增', ru: 'Добавить секцию' },
    'hvac.airUnit.delete': { en: 'Delete', cn: '删除', tw: '刪除', ru: 'Удалить' },
    'hvac.airUnit.up': { en: 'Up', cn: '上移', tw: '上移', ru: 'Выше' },
    'hvac.airUnit.down': { en: 'Down', cn: '下移', tw: '下移', ru: 'Ниже' },
    'hvac.airUnit.reverse': { en: 'Reverse', cn: '反向', tw: '反向', ru: 'Обратить' },
    'hvac.airUnit.straight': { en: 'Without a turn', cn: '取消转折', tw: '取消轉折', ru: 'Без поворота' },
    'hvac.airUnit.make': {
      en: 'Make a section of drawn objects …',
      cn: '自制箱体段……',
      tw: '自製箱體段……',
      ru: 'Создать секцию из начерченного…',
    },
    'hvac.airUnit.empty': {
      en: 'Add a section first',
      cn: '请先添加箱体段',
      tw: '請先新增箱體段',
      ru: 'Сначала добавьте секцию',
    },
    'hvac.airUnit.maxUnits30': {
      en: 'An air handling unit has at most 30 sections',
      cn: '空气机组最多 30 个箱体段',
      tw: '空氣機組最多 30 個箱體段',
      ru: 'В установке не более 30 секций',
    },
  },
})
