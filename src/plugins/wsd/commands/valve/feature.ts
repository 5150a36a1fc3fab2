/*
 * Registers the command that places valves and the internal one that edits them, with button, icon
 * and texts. The edit command is tied to the stored type baseWsdValve and has no button or
 * shortcut.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The wsd.valve.group texts end in the folder names of the valve library, from which the option
 * messages are built. A new folder needs a text under its exact name.
 */
export default feature({
  commands: [
    { name: 'valveAssembly', keys: ['FM'], cmd: lazyCmd(() => import('./valveAssemblyCmd.ts')) },
    {
      name: 'updateValveAssembly',
      cmd: lazyCmd(() => import('./updateValveAssemblyCmd.ts')),
      spec: { edits: ['baseWsdValve'] },
      internal: true,
    },
  ],
  tools: [{ place: 'left.wsd', order: 4, item: { action: { cmd: 'valveAssembly' } } }],
  icons: { valveAssembly: 'M2 14h2M20 14h2M4 9v10l16-10v10zM12 14V6M8.5 6h7' },
  messages: {
    'cmd.valveAssembly': { en: 'Valve', cn: '阀门阀件', tw: '閥門閥件', ru: 'Арматура' },
    'step.PlacedVentCmd': { en: 'Valve', cn: '阀门阀件', tw: '閥門閥件', ru: 'Арматура' },
    'cmd.updateValveAssembly': { en: 'Valve', cn: '修改阀门', tw: '修改閥門', ru: 'Арматура' },
    'wsd.valve.group': { en: 'Kind', cn: '类别', tw: '類別', ru: 'Вид' },
    'wsd.valve.group.VALVE': { en: 'Valves', cn: '平面阀门', tw: '平面閥門', ru: 'Арматура' },
    'wsd.valve.group.EVALVE': {
      en: 'Motorised valves',
      cn: '平面电动阀门',
      tw: '平面電動閥門',
      ru: 'Арматура с приводом',
    },
    'wsd.valve.group.管道附件': { en: 'Pipe fittings', cn: '管道附件', tw: '管道附件', ru: 'Фитинги' },
    'wsd.valve.isAligned': {
      en: 'Turn it along the pipe?',
      cn: '是否与管线对齐？',
      tw: '是否與管線對齊？',
      ru: 'Повернуть вдоль трубы?',
    },
  },
})
