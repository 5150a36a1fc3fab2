import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'updateWaterObject', cmd: lazyCmd(() => import('./updateWaterObjectCmd.ts')), internal: true }],
  messages: { 'cmd.updateWaterObject': { en: 'Object', cn: '修改对象', tw: '修改物件', ru: 'Объект' } },
})
