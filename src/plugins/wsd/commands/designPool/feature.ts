/*
 * Registers the septic tank command with its shortcut, toolbar button, icon, panels and texts. The
 * name `designPool` ties the command, the button's action, the icon and the message
 * `cmd.designPool` together, so it has to change in all of them at once. Command and panels are
 * imported through functions, which puts off loading their code until one is called.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

export default feature({
  commands: [{ name: 'designPool', keys: ['HFC'], cmd: modelCmd(() => import('./designPoolCmd.ts')) }],
  tools: [{ place: 'left.wsd', order: 22, item: { action: { cmd: 'designPool' } } }],
  icons: { designPool: 'M3 7h18v10H3zM12 7v10M16.5 7v10M5 12c1-1 2 1 3 0s1.5-.7 2-.3' },
  panels: {
    // The same key is the `panelKey` of `DesignPoolJig`; the two must stay equal for the jig to
    // find its panel.
    DESIGN_POOL: () => import('../../panels/DesignPoolPanel.tsx'),
    ADD_POOL: () => import('../../panels/AddPoolDialog.tsx'),
  },
  messages: {
    'cmd.designPool': { en: 'Septic tank', cn: '化粪池设计', tw: '化糞池設計', ru: 'Септик' },
    'wsd.pool.place': {
      en: 'Specify where the tank of the chosen row stands',
      cn: '指定所选化粪池的位置',
      tw: '指定所選化糞池的位置',
      ru: 'Укажите место септика из выбранной строки',
    },
    'wsd.pool.noRow': {
      en: 'Add a building first',
      cn: '请先添加楼栋',
      tw: '請先新增樓棟',
      ru: 'Сначала добавьте здание',
    },
    'wsd.pool.sum': { en: 'Total', cn: '有效容积', tw: '有效容積', ru: 'Итого' },
    'wsd.pool.list': { en: 'Buildings', cn: '楼栋列表', tw: '樓棟列表', ru: 'Здания' },
    'wsd.pool.merged': { en: 'All together', cn: '合并', tw: '合併', ru: 'Вместе' },
    'wsd.pool.add': { en: 'Add', cn: '添加', tw: '新增', ru: 'Добавить' },
    'wsd.pool.modify': { en: 'Modify', cn: '修改', tw: '修改', ru: 'Изменить' },
    'wsd.pool.delete': { en: 'Delete', cn: '删除', tw: '刪除', ru: 'Удалить' },
    'wsd.pool.calculate': { en: 'Add up', cn: '计算', tw: '計算', ru: 'Сложить' },
    'wsd.pool.volume': {
      en: 'What the tank has to hold',
      cn: '化粪池容积计算',
      tw: '化糞池容積計算',
      ru: 'Объём септика',
    },
  },
})
