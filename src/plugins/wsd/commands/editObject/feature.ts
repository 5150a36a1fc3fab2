/*
 * Ties three internal commands to the kinds of water object they edit and supplies the texts for
 * both. Most kinds go to the general field editor; outdoor hydrants and extinguishers have
 * commands of their own, because another type there needs another symbol. The list in `spec.edits`
 * says which kinds a command takes. The commands come in through dynamic imports, so their code is
 * not loaded along with this registration.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { WaterType } from '../../names.ts'

/**
 * Kinds that need nothing beyond the general field editor. The spreads only group the names: the
 * result is one flat list of twelve. A kind that gets a command of its own below has to leave this
 * list.
 */
const edits = [
  ...[WaterType.SYSTEM_VALVE, WaterType.Nozzle, WaterType.DbPipeDiameterDimension],
  WaterType.PIPE_LENGTH_DIMENSION,
  ...[WaterType.LAYOUT_WELL, WaterType.WELL_DIM, WaterType.RAINWATER_INLET],
  ...[WaterType.JLATTACHMENTS, WaterType.PLATTACHMENTS, WaterType.FIRE_HYDRANT],
  ...[WaterType.Device, WaterType.POOL],
]

/**
 * The part of a `kind.` key after the dot has to equal an object's `typeName` letter for letter,
 * since panel titles are built as `kind.${typeName}`.
 */
export default feature({
  commands: [
    {
      name: 'updateWaterObject',
      cmd: lazyCmd(() => import('../../../shared/objects/editFieldsCmd.ts')),
      spec: { edits },
      internal: true,
    },
    {
      name: 'updateOutdoorHydrant',
      cmd: lazyCmd(() => import('./updateOutdoorHydrantCmd.ts')),
      spec: { edits: [WaterType.OUTDOOR_FIRE_HYDRANT] },
      internal: true,
    },
    {
      name: 'updateExtinguisher',
      cmd: lazyCmd(() => import('./updateExtinguisherCmd.ts')),
      spec: { edits: [WaterType.EXTINGUISHER] },
      internal: true,
    },
  ],
  messages: {
    'cmd.updateOutdoorHydrant': { en: 'Outdoor hydrant', cn: '室外消火栓', tw: '室外消火栓', ru: 'Наружный гидрант' },
    'cmd.updateExtinguisher': { en: 'Extinguishers', cn: '灭火器', tw: '滅火器', ru: 'Огнетушители' },
    'cmd.updateWaterObject': { en: 'Object', cn: '修改对象', tw: '修改物件', ru: 'Объект' },
    'kind.baseWsdValve': { en: 'Valve', cn: '阀门', tw: '閥門', ru: 'Арматура' },
    'kind.systemValve': { en: 'Valve in a diagram', cn: '系统阀门', tw: '系統閥門', ru: 'Арматура схемы' },
    'kind.nozzle': { en: 'Sprinkler', cn: '喷头', tw: '噴頭', ru: 'Ороситель' },
    'kind.pipeDiameterDimension': { en: 'Pipe size', cn: '管径标注', tw: '管徑標註', ru: 'Диаметр трубы' },
    'kind.pipeLengthDimension': { en: 'Pipe length', cn: '管长标注', tw: '管長標註', ru: 'Длина трубы' },
    'kind.layoutWell': { en: 'Well', cn: '井', tw: '井', ru: 'Колодец' },
    'kind.wellDim': { en: 'Label of a well', cn: '井标注', tw: '井標註', ru: 'Обозначение колодца' },
    'kind.RainwaterInlet': { en: 'Gully', cn: '雨水口', tw: '雨水口', ru: 'Дождеприёмник' },
    'kind.extinguisher': { en: 'Extinguishers', cn: '灭火器', tw: '滅火器', ru: 'Огнетушители' },
    'kind.JLattachments': { en: 'Tap or shower', cn: '给水附件', tw: '給水附件', ru: 'Водоразбор' },
    'kind.PLattachments': { en: 'Drain', cn: '排水附件', tw: '排水附件', ru: 'Приёмник стоков' },
    'kind.fireHydrant': { en: 'Fire hydrant', cn: '消火栓', tw: '消火栓', ru: 'Пожарный кран' },
    'kind.outdoorFireHydrant': { en: 'Outdoor hydrant', cn: '室外消火栓', tw: '室外消火栓', ru: 'Наружный гидрант' },
    'kind.wsdDevice': { en: 'Equipment', cn: '设备', tw: '設備', ru: 'Оборудование' },
    'kind.pool': { en: 'Septic tank', cn: '化粪池', tw: '化糞池', ru: 'Септик' },
  },
})
