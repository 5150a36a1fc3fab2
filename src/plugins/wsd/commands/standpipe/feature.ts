/*
 * Registers the commands that place a standpipe, change the height of a pipe and edit a placed
 * standpipe, each loaded through a dynamic import. The first two have shortcuts, toolbar buttons
 * and icons. The third is internal and is tied by its edits entry to the object type wsdStandpipe,
 * so it has neither. The texts include the questions and refusals of the height command.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The arch.buckleElbowUpDown keys are the ones its jig uses in ask and refuse, so a key renamed
 * here must be renamed there too. noPipe answers both a click off the pipes and a part that
 * doesn't run through the joint.
 */
export default feature({
  commands: [
    { name: 'wsdStandpipe', keys: ['LG'], cmd: lazyCmd(() => import('./standpipeCmd.ts')) },
    {
      name: 'buckleElbowUpDown',
      keys: ['KW'],
      cmd: lazyCmd(() => import('./buckleElbow/buckleElbowUpDownCmd.ts')),
    },
    {
      name: 'updateStandpipe',
      cmd: lazyCmd(() => import('./updateStandpipeCmd.ts')),
      spec: { edits: ['wsdStandpipe'] },
      internal: true,
    },
  ],
  tools: [
    { place: 'left.wsd', order: 2, item: { action: { cmd: 'wsdStandpipe' } } },
    { place: 'left.wsd', order: 3, item: { action: { cmd: 'buckleElbowUpDown' } } },
  ],
  icons: {
    wsdStandpipe: 'M4 16a4 4 0 1 0 8 0 4 4 0 1 0-8 0M11 13l4-6h6M15 3.5h6',
    buckleElbowUpDown: 'M3 18h6a3 3 0 0 0 3-3V9a3 3 0 0 1 3-3h6M18 10v8M15.5 15.5 18 18l2.5-2.5',
  },
  messages: {
    'cmd.wsdStandpipe': { en: 'Standpipe', cn: '布置立管', tw: '佈置立管', ru: 'Стояк' },
    'cmd.buckleElbowUpDown': { en: 'Change of height', cn: '扣弯', tw: '扣彎', ru: 'Перепад высоты' },
    'arch.buckleElbowUpDown.selectPos': {
      en: 'Click the pipe where it rises or falls, or where two pipes meet',
      cn: '在管线上指定扣弯位置，或两管相接处',
      tw: '在管線上指定扣彎位置，或兩管相接處',
      ru: 'Укажите на трубе место перепада или стык двух труб',
    },
    'arch.buckleElbowUpDown.selectPipe': {
      en: 'Click the part that gets another height',
      cn: '选择需要修改标高的一侧管线',
      tw: '選擇需要修改標高的一側管線',
      ru: 'Укажите часть, у которой будет другая отметка',
    },
    'arch.buckleElbowUpDown.inputElevation': {
      en: 'Type its height in meters',
      cn: '输入该侧管线标高（米）',
      tw: '輸入該側管線標高（公尺）',
      ru: 'Введите её отметку в метрах',
    },
    'arch.buckleElbowUpDown.sameElevation': {
      en: 'It has this height already',
      cn: '标高相同，无需扣弯',
      tw: '標高相同，無需扣彎',
      ru: 'Эта отметка уже задана',
    },
    'arch.buckleElbowUpDown.noPipe': {
      en: 'There is no such pipe',
      cn: '此处没有所需管线',
      tw: '此處沒有所需管線',
      ru: 'Здесь нет такой трубы',
    },
    'cmd.updateStandpipe': { en: 'Standpipe', cn: '修改立管', tw: '修改立管', ru: 'Стояк' },
  },
})
