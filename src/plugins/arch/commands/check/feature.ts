/*
 * Registers the check command with its panel, tool, icon and messages, and keeps the command
 * disabled as long as the page state doesn't report the service. `follow` brings the editor's set
 * of disabled commands in line with that state. It runs before mounting, at mounting and on each
 * change of the page state, and listeners are told only if something changed.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/**
 * The icon and the 'cmd.' messages below are keyed by the same string, as is the flag in
 * `systemInfo`.
 */
const CHECK = 'archCheck'

/** Whether the server has a service for it, as far as is known. Answers whether that is new. */
function follow({ disableCmd, pageState }: VelmoraEditor2d): boolean {
  // Anything but a plain `true` counts as no service, also a missing page state or a `systemInfo`
  // that hasn't come yet.
  const isThere = pageState?.get('systemInfo')?.archCheck === true
  // The command should be in the set exactly when the service isn't there, so two different values
  // mean that all is in line. With the service there and the command still disabled both are true,
  // and the entry has to go.
  if (disableCmd.has(CHECK) !== isThere) return false
  if (isThere) disableCmd.delete(CHECK)
  else disableCmd.add(CHECK)
  return true
}

/**
 * The command and the panel are given as functions around `import()`, so their modules load when
 * those are called and not with this one. `AI_CHECK_PANEL` is the name by which the jig opens the
 * panel, and `arch.check.finding` takes the three values that `findingOf` fills in; both sides
 * have to change together.
 */
export default feature({
  commands: [{ name: CHECK, keys: ['SCGF'], cmd: lazyCmd(() => import('./archCheckCmd.ts')) }],
  panels: { AI_CHECK_PANEL: () => import('../../panels/check/CheckPanel.tsx') },
  // Sets the state without telling anybody; `void` drops the answer whether it changed.
  premount: (editor: VelmoraEditor2d) => void follow(editor),
  mount(editor: VelmoraEditor2d) {
    const update = () => {
      // The page state also changes for other reasons. Without this condition each such change
      // would dispatch `configChanged` for nothing.
      if (follow(editor)) editor.authorizationSetting.configChanged?.dispatch()
    }
    // Catches what has changed between `premount` and now, before the listener is there to hear of
    // it.
    update()
    // Hands on what `addEventListener` returns, or `undefined` for an editor without a page state.
    return editor.pageState?.changed.addEventListener(update)
  },
  tools: [{ place: 'left.arch', order: 13, item: { action: { cmd: CHECK } } }],
  icons: { archCheck: 'M4 20.5V4h10.5M4 12h6M10 4v4M13 14.5l2.5 2.5 5-6M12 20.5h8.5' },
  messages: {
    'arch.check.finding': {
      en: 'Not as the code asks: {prompt}\nRule: {reason}\nSource: {source}',
      cn: '审查内容：不符合, {prompt}\n违反强条：{reason}\n规范来源：{source}',
      tw: '審查內容：不符合, {prompt}\n違反強條：{reason}\n規範來源：{source}',
      ru: 'Не по нормам: {prompt}\nПравило: {reason}\nИсточник: {source}',
    },
    'cmd.archCheck': { en: 'Check against the code', cn: '规范审查', tw: '規範審查', ru: 'Проверка по нормам' },
    'cmd.archCheck.help': {
      en: 'Checks escape routes, lifts and stairs of an area against the building code and marks what violates it.',
      cn: '按建筑规范审查所选区域的疏散距离、电梯和楼梯，并标注不符合之处。',
      tw: '依建築規範審查所選區域的疏散距離、電梯與樓梯，並標註不符合之處。',
      ru: 'Проверяет пути эвакуации, лифты и лестницы по строительным нормам и отмечает нарушения.',
    },
    'arch.check.select': {
      en: 'Select the area to check; Enter shows what can be checked',
      cn: '选择要审查的区域，按 Enter 识别审查项',
      tw: '選擇要審查的區域，按 Enter 識別審查項',
      ru: 'Выберите область проверки; Enter покажет, что проверяется',
    },
    'arch.check.selected': {
      en: 'Selected: {count}',
      cn: '已选 {count} 个',
      tw: '已選 {count} 個',
      ru: 'Выбрано: {count}',
    },
    'arch.check.anew': { en: 'Select anew', cn: '重新选择', tw: '重新選擇', ru: 'Выбрать заново' },
    'arch.check.start': { en: 'Check', cn: '开始审查', tw: '開始審查', ru: 'Проверить' },
    'arch.check.rules': { en: 'What is checked', cn: '审查项', tw: '審查項', ru: 'Что проверяется' },
    'arch.check.findings': { en: 'Violations', cn: '不符合项', tw: '不符合項', ru: 'Нарушения' },
    'arch.check.nothing': {
      en: 'The selection has no rooms, lifts or stairs to check',
      cn: '所选区域内没有可审查的房间、电梯或楼梯',
      tw: '所選區域內沒有可審查的房間、電梯或樓梯',
      ru: 'Среди выбранного нет помещений, лифтов и лестниц для проверки',
    },
    'arch.check.noAnswer': {
      en: 'The check has stopped: the service gave no answer that can be used. What was found until now stays.',
      cn: '审查已中止：审查服务没有给出有效结果。已标注的问题仍保留。',
      tw: '審查已中止：審查服務沒有給出有效結果。已標註的問題仍保留。',
      ru: 'Проверка прервана: служба не дала пригодного ответа. Найденное до этого осталось.',
    },
    'arch.check.type': { en: 'Kind of project', cn: '工程类别', tw: '工程類別', ru: 'Вид объекта' },
    'arch.check.type.公共建筑': { en: 'Public building', cn: '公共建筑', tw: '公共建築', ru: 'Общественное здание' },
    'arch.check.type.居住建筑': { en: 'Housing', cn: '居住建筑', tw: '居住建築', ru: 'Жилое здание' },
    'arch.check.type.工业建筑': {
      en: 'Industrial building',
      cn: '工业建筑',
      tw: '工業建築',
      ru: 'Промышленное здание',
    },
    'arch.check.archType': { en: 'Height of the building', cn: '建筑类型', tw: '建築類型', ru: 'Этажность' },
    'arch.check.archType.单层': { en: 'One storey', cn: '单层', tw: '單層', ru: 'Одноэтажное' },
    'arch.check.archType.多层': { en: 'Several storeys', cn: '多层', tw: '多層', ru: 'Многоэтажное' },
    'arch.check.archType.高层': { en: 'High-rise', cn: '高层', tw: '高層', ru: 'Высотное' },
    'arch.check.fireLevel': { en: 'Fire resistance', cn: '耐火等级', tw: '耐火等級', ru: 'Огнестойкость' },
    'arch.check.fireLevel.一级': { en: 'Grade 1', cn: '一级', tw: '一級', ru: 'Степень I' },
    'arch.check.fireLevel.二级': { en: 'Grade 2', cn: '二级', tw: '二級', ru: 'Степень II' },
    'arch.check.fireLevel.三级': { en: 'Grade 3', cn: '三级', tw: '三級', ru: 'Степень III' },
    'arch.check.fireLevel.四级': { en: 'Grade 4', cn: '四级', tw: '四級', ru: 'Степень IV' },
  },
})
