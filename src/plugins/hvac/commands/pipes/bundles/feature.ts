/*
 * Registers the command that draws several pipes at once, together with its key, panel field,
 * tool, icon and texts. The command and the panel field are given as functions around a dynamic
 * import, so their modules load when these are called and not with the registration. The name
 * 'multiPipeDraw' ties the command, the tool, the icon and the 'cmd.' text together, so it has to
 * be changed in all of them at once.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { hvacTool } from '../../../menu/bar.ts'

/**
 * Each text is given in the same four languages, so a new key needs all four. The {number} in
 * 'hvac.bundle.row' is a placeholder that every translation has to keep. Stored parameters hang on
 * the command's name too: the tests write them under 'params.multiPipeDraw', and a renamed command
 * would need that key changed as well.
 */
export default feature({
  commands: [{ name: 'multiPipeDraw', keys: ['DGHZ'], cmd: modelCmd(() => import('./multiPipeDrawCmd.ts')) }],
  panels: { 'field.pipeRows': () => import('./PipeRowsField.tsx') },
  tools: [hvacTool('pipes', 'multiPipeDraw')],
  icons: { multiPipeDraw: 'M3 5h16v16M3 10h11v11M3 15h6v6' },
  messages: {
    'cmd.multiPipeDraw': { en: 'Pipes side by side', cn: '多管绘制', tw: '多管繪製', ru: 'Несколько труб рядом' },
    'hvac.bundle.rows': { en: 'Pipes', cn: '管线', tw: '管線', ru: 'Трубы' },
    'hvac.bundle.row': { en: 'Pipe {number}', cn: '管线{number}', tw: '管線{number}', ru: 'Труба {number}' },
    'hvac.bundle.spacing': {
      en: 'From the one before',
      cn: '与前一管线的间距',
      tw: '與前一管線的間距',
      ru: 'От предыдущей',
    },
    'hvac.bundle.add': { en: 'Add a pipe', cn: '添加管线', tw: '新增管線', ru: 'Добавить трубу' },
    'hvac.bundle.remove': { en: 'Remove', cn: '删除', tw: '刪除', ru: 'Убрать' },
    'hvac.bundle.distance': { en: 'Beside a pipe', cn: '距参照管线', tw: '距參照管線', ru: 'От трубы' },
    'hvac.bundle.reference': { en: 'From a reference point', cn: '参考点', tw: '參考點', ru: 'От опорной точки' },
    'hvac.bundle.along': { en: 'Along a pipe', cn: '沿管线', tw: '沿管線', ru: 'Вдоль трубы' },
    'hvac.bundle.leadOut': { en: 'Out of pipes or standpipes', cn: '引出', tw: '引出', ru: 'Из труб или стояков' },
    'hvac.bundle.otherSide': { en: 'Other side', cn: '换侧', tw: '換側', ru: 'На другую сторону' },
    'hvac.bundle.joins': { en: 'Join', cn: '生成四通', tw: '產生四通', ru: 'Соединить' },
    'hvac.bundle.over': { en: 'Over', cn: '管线置上', tw: '管線置上', ru: 'Сверху' },
    'hvac.bundle.under': { en: 'Under', cn: '管线置下', tw: '管線置下', ru: 'Снизу' },
    'hvac.bundle.reference.prompt': {
      en: 'Specify the point from which the start is measured',
      cn: '指定参考点',
      tw: '指定參考點',
      ru: 'Укажите точку, от которой отсчитывается начало',
    },
    'hvac.bundle.along.prompt': {
      en: 'Click beside the pipe along which they run',
      cn: '在参照管线一侧单击',
      tw: '在參照管線一側按一下',
      ru: 'Щёлкните сбоку от трубы, вдоль которой они пойдут',
    },
    'hvac.bundle.select.prompt': {
      en: 'Select pipes or standpipes, then press Enter',
      cn: '选择水管或立管，按回车确认',
      tw: '選擇水管或立管，按 Enter 確認',
      ru: 'Выберите трубы или стояки и нажмите Enter',
    },
    'hvac.bundle.leadOut.prompt': {
      en: 'Click where they leave, or type how far they are apart',
      cn: '指定引出点，或输入统一间距',
      tw: '指定引出點，或輸入統一間距',
      ru: 'Укажите место выхода или введите расстояние между ними',
    },
    'hvac.bundle.tooShort': {
      en: 'Here the corner leaves no room for all pipes',
      cn: '此处转角放不下全部管线',
      tw: '此處轉角放不下全部管線',
      ru: 'Здесь за углом не хватает места для всех труб',
    },
  },
})
