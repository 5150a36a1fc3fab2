/*
 * Registers the settings of electrical wires: a command with its key, two dialogs, a tool, an icon
 * and the texts in four languages. The parts find each other by plain strings. The command name
 * returns in the tool, the icon, the title message and the binding made at start, while the
 * binding names a dialog by its key under the panels. The texts serve the table of wire layers as
 * well as the label of a single wire.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { settingDialog } from '#plugins/shared/settings/settingDialog.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'
import { electricTool } from '../menu/bar.ts'

/**
 * Panels are functions around import(), so the code of a dialog is loaded only when its function
 * is called. The numbers that end the material messages line up with wireMaterialKind in the wire
 * layers: emergency lighting has '3' there, which reads "Fire-resistant" here, so renumbering them
 * would give stored labels another meaning. Rows given to storedNames have the order cn, en, tw,
 * ru, whereas the objects above them begin with en.
 */
export default feature({
  commands: [{ name: 'wireSetting', keys: ['WRL'], cmd: DialogCmd }],
  panels: {
    'wire-setting-dialog': () => import('./WireSettingDlg.tsx'),
    'wire-dimesion-dialog': () => import('./WireDimesionDlg.tsx'),
  },
  // Both helpers return a function that still has to be given the app, hence the second pair of
  // brackets. Without that call nothing would be bound.
  init(app) {
    // DialogCmd is named without a dialog in the command list, so this line is what ties the
    // command to its panel. Both strings must match their entries above exactly.
    bindDialog('wireSetting', 'wire-setting-dialog')(app)
    // Hands the same panel to the settings of the electrical discipline, so a renamed panel key
    // has to change here too.
    settingDialog(disciplines.electrical.bar, 'wire-setting-dialog')(app)
  },
  tools: [electricTool('settings', 'wireSetting', { leads: true })],
  icons: { wireSetting: 'M3 5h11M3 12h7M3 19h11M17 3v4M13 10v4M17 17v4M20 5h1M16 12h5M20 19h1' },
  messages: {
    'cmd.wireSetting': { en: 'Wire layers', cn: '导线设置', tw: '導線設定', ru: 'Слои проводов' },
    'electrical.setting.offered': { en: 'Offered', cn: '可选', tw: '可選', ru: 'Предлагать' },
    'electrical.setting.desc': { en: 'Description', cn: '说明', tw: '說明', ru: 'Описание' },
    'electrical.setting.follow': {
      en: 'New wires have the label of their layer, also when it changes',
      cn: '新导线的标注跟随图层',
      tw: '新導線的標註跟隨圖層',
      ru: 'Новые провода получают марку своего слоя и следуют ей',
    },
    'electrical.dimension.type': { en: 'Model', cn: '导线型号', tw: '導線型號', ru: 'Марка' },
    'electrical.dimension.spec': {
      en: 'Cores and cross-section',
      cn: '导线规格',
      tw: '導線規格',
      ru: 'Жилы и сечение',
    },
    'electrical.dimension.simple': {
      en: 'Model and cross-section only',
      cn: '简单标注',
      tw: '簡單標註',
      ru: 'Только марка и сечение',
    },
    'electrical.dimension.material': { en: 'In fire', cn: '阻燃/耐火', tw: '阻燃/耐火', ru: 'При пожаре' },
    'electrical.dimension.material.1': { en: 'Ordinary', cn: '普通', tw: '普通', ru: 'Обычный' },
    'electrical.dimension.material.2': { en: 'Flame-retardant', cn: '阻燃', tw: '阻燃', ru: 'Не горит' },
    'electrical.dimension.material.3': { en: 'Fire-resistant', cn: '耐火', tw: '耐火', ru: 'Огнестойкий' },
    'electrical.dimension.wiringMode': { en: 'Laid in', cn: '敷设方式', tw: '敷設方式', ru: 'Прокладка' },
    'electrical.dimension.polingR': { en: 'Conduit diameter', cn: '穿管管径', tw: '穿管管徑', ru: 'Диаметр трубы' },
    'electrical.dimension.layPos': { en: 'Laid where', cn: '敷设部位', tw: '敷設部位', ru: 'Место прокладки' },
    'electrical.dimension.history': {
      en: 'Labels used before',
      cn: '历史标注',
      tw: '歷史標註',
      ru: 'Прежние марки',
    },
    'electrical.dimension.none': { en: 'No label', cn: '无标注', tw: '無標註', ru: 'Без марки' },
    // Layers of wires that aren't called like a folder of the library.
    ...storedNames([
      ['应急照明', 'Emergency lighting', '應急照明', 'Аварийное освещение'],
      ['接地', 'Earthing', '接地', 'Заземление'],
      ['接闪', 'Lightning protection', '接閃', 'Молниезащита'],
      ['网络', 'Network', '網路', 'Сеть'],
      ['消防报警', 'Fire alarm', '消防報警', 'Пожарная сигнализация'],
      ['消防联动', 'Fire control', '消防聯動', 'Управление при пожаре'],
      ['消防广播', 'Fire announcements', '消防廣播', 'Оповещение о пожаре'],
      ['强电', 'Power', '強電', 'Силовые сети'],
      ['弱电', 'Weak current', '弱電', 'Слабые токи'],
      ['控制', 'Control', '控制', 'Управление'],
      ['电气设备', 'Electrical devices', '電氣設備', 'Электрооборудование'],
      ['消防设备', 'Fire protection devices', '消防設備', 'Противопожарные устройства'],
      ['电气标注', 'Electrical labels', '電氣標註', 'Электрические обозначения'],
      ['桥架填充', 'Fills of cable trays', '橋架填充', 'Заливка лотков'],
      ['热镀锌扁钢', 'Galvanised flat steel', '熱鍍鋅扁鋼', 'Полоса стальная оцинкованная'],
      ['热镀锌圆钢', 'Galvanised round steel', '熱鍍鋅圓鋼', 'Сталь круглая оцинкованная'],
    ]),
  },
})
