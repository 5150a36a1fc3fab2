/*
 * Registers the tray commands with their shortcuts, panel, tools, context menu, icons and texts in
 * four languages. The command and panel modules sit behind dynamic imports, so registering them
 * does not load them. Plain strings tie the parts together: the jig that draws trays asks for its
 * panel by the key `BRIDGE-PANEL`, and the planning code answers a refusal with a key from
 * `messages`. Renaming such a key therefore means changing it in those places too.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { electricTool } from '../../menu/bar.ts'
import { ElecObjectNameEnum } from '../../names.ts'

/**
 * The same names under which trays and fittings are created in the drawing. Here they choose what
 * the two update commands edit and which objects get the context menu, so they are taken from the
 * enum and not written out again.
 */
const { bridge, bridgeCorner } = ElecObjectNameEnum
/**
 * One command serves both trays and fittings. What it edits comes from `spec.edits` of the entry
 * that uses it, so another kind of object needs another entry and not another module. Both entries
 * are internal and have no shortcut.
 */
const updating = lazyCmd(() => import('#plugins/shared/objects/editFieldsCmd.ts'))
/**
 * Makes a tool for one kind of fitting. All three tools start `panelCornerCross`, so key, icon and
 * text have to come from the `subType`. It must also be a key of `plans` in that command:
 * `threeCross` shows the icon `threeCross` and the text `electrical.tray.threeCross`, and is
 * planned by `teeOf`. Started without a `subType`, the command makes an elbow.
 */
const joining = (subType: string) =>
  electricTool('trays', 'panelCornerCross', {
    ...{ subType, key: subType, icon: subType, intlId: `electrical.tray.${subType}` },
  })

/**
 * Some message keys are put together elsewhere and can't be found by searching for the whole key:
 * the panel fields build `electrical.tray.vertical.bottom` from the option `bottom`, and `joining`
 * builds the names of the fittings. A new option or fitting therefore needs its text here, in each
 * of the four languages. The same holds for a new refusal in the planning code, whose string is
 * looked up as a message. The context menu is given for trays alone; fittings have no entry in it.
 */
export default feature({
  commands: [
    { name: 'drawBridge', keys: ['HQJ'], cmd: modelCmd(() => import('./drawBridgeCmd.ts')) },
    { name: 'panelCornerCross', keys: ['QJXJ'], cmd: modelCmd(() => import('./panelCornerCrossCmd.ts')) },
    { name: 'unionBridge', keys: ['QJHB'], cmd: lazyCmd(() => import('./unionBridgeCmd.ts')) },
    { name: 'updateBridge', cmd: updating, spec: { edits: [bridge] }, internal: true },
    { name: 'updateBridgeCorner', cmd: updating, spec: { edits: [bridgeCorner] }, internal: true },
  ],
  panels: { 'BRIDGE-PANEL': () => import('./BridgePanel.tsx') },
  tools: [
    electricTool('trays', 'drawBridge', { leads: true }),
    ...['cornerCross', 'threeCross', 'fourCross'].map(joining),
    electricTool('trays', 'unionBridge'),
  ],
  contextMenu: { [bridge]: ['drawBridge', 'unionBridge'] },
  icons: {
    drawBridge: 'M2 6h14v14M2 12h8v8M6 6v6M10 20h6M10 15h6',
    panelCornerCross: 'M2 5h17v17M2 13h4l5 5v4M2 5v8M11 22h8',
    cornerCross: 'M2 5h17v17M2 13h4l5 5v4M2 5v8M11 22h8',
    threeCross: 'M2 4h20M2 12h3l3 4v6M22 12h-3l-3 4v6M2 4v8M22 4v8M8 22h8',
    fourCross: 'M8 2v4L6 8H2M16 2v4l2 2h4M8 22v-4l-2-2H2M16 22v-4l2-2h4M8 2h8M8 22h8M2 8v8M22 8v8',
    unionBridge: 'M2 8h8v8H2zM14 8h8v8h-8zM10 12h4',
  },
  messages: {
    'cmd.drawBridge': { en: 'Cable tray', cn: '绘制桥架', tw: '繪製橋架', ru: 'Кабельный лоток' },
    'cmd.drawBridge.help': {
      en: 'Lays cable trays click by click, with a fitting at each turn',
      cn: '逐点绘制桥架，转弯处自动生成配件',
      tw: '逐點繪製橋架，轉彎處自動產生配件',
      ru: 'Прокладывает лотки от щелчка к щелчку, с соединителем на каждом повороте',
    },
    'cmd.updateBridge': { en: 'Cable tray', cn: '修改桥架', tw: '修改橋架', ru: 'Кабельный лоток' },
    'cmd.updateBridgeCorner': { en: 'Tray fitting', cn: '修改桥架配件', tw: '修改橋架配件', ru: 'Соединитель лотков' },
    'cmd.panelCornerCross': { en: 'Join trays', cn: '桥架连接', tw: '橋架連接', ru: 'Соединить лотки' },
    'cmd.unionBridge': { en: 'One tray of two', cn: '桥架合并', tw: '橋架合併', ru: 'Объединить лотки' },
    'cmd.unionBridge.help': {
      en: 'Makes one of two trays in line',
      cn: '将同一直线上的两段桥架合并为一段',
      tw: '將同一直線上的兩段橋架合併為一段',
      ru: 'Делает один лоток из двух на одной прямой',
    },
    'electrical.tray.cornerCross': { en: 'Elbow', cn: '桥架弯通', tw: '橋架彎通', ru: 'Угол лотка' },
    'electrical.tray.threeCross': { en: 'Tee', cn: '桥架三通', tw: '橋架三通', ru: 'Тройник лотка' },
    'electrical.tray.fourCross': { en: 'Cross', cn: '桥架四通', tw: '橋架四通', ru: 'Крестовина лотка' },
    'noun.point.selectFirst': {
      en: 'Pick the first point',
      cn: '请点取第一点',
      tw: '請點取第一點',
      ru: 'Укажите первую точку',
    },
    'electrical.tray.next': {
      en: 'Next point of the tray',
      cn: '请点取桥架下一点',
      tw: '請點取橋架下一點',
      ru: 'Следующая точка лотка',
    },
    'electrical.tray.select': { en: 'Select cable trays', cn: '请选择桥架', tw: '請選擇橋架', ru: 'Выберите лотки' },
    'electrical.tray.nothing': {
      en: 'No tray is selected',
      cn: '没有选择桥架',
      tw: '沒有選擇橋架',
      ru: 'Лотки не выбраны',
    },
    'archElectrical.selectFirstBridge': {
      en: 'Pick the first tray',
      cn: '请选择第一段桥架',
      tw: '請選擇第一段橋架',
      ru: 'Укажите первый лоток',
    },
    'archElectrical.selectSecondBridge': {
      en: 'Pick the second tray',
      cn: '请选择第二段桥架',
      tw: '請選擇第二段橋架',
      ru: 'Укажите второй лоток',
    },
    'archElectrical.cantMakePanelCornerCross': {
      en: 'An elbow joins exactly two trays',
      cn: '弯通只能连接两段桥架',
      tw: '彎通只能連接兩段橋架',
      ru: 'Угол соединяет ровно два лотка',
    },
    'archElectrical.cantMakeThreeCornerCross': {
      en: 'A tee joins three trays, or a tray and one whose line ends on it',
      cn: '三通需选择三段桥架，或一段主桥架和一段指向它的支桥架',
      tw: '三通需選擇三段橋架，或一段主橋架和一段指向它的支橋架',
      ru: 'Тройник соединяет три лотка или лоток с другим, который к нему подходит',
    },
    'archElectrical.failMakeThreeCross': {
      en: 'Two of the three trays have to be in line, and the third one has to meet them',
      cn: '三段桥架中须有两段在同一直线上，第三段与其相交',
      tw: '三段橋架中須有兩段在同一直線上，第三段與其相交',
      ru: 'Два из трёх лотков должны лежать на одной прямой, а третий — подходить к ней',
    },
    'archElectrical.cantMakeFourCornerCross': {
      en: 'A cross joins four trays, two in line each, which meet in one point',
      cn: '四通需选择四段桥架，两两共线且交于一点',
      tw: '四通需選擇四段橋架，兩兩共線且交於一點',
      ru: 'Крестовина соединяет четыре лотка: две пары на прямых, которые пересекаются',
    },
    'electrical.tray.wrongWay': {
      en: 'No fitting joins trays like this',
      cn: '桥架不能沿此方向连接',
      tw: '橋架不能沿此方向連接',
      ru: 'Так лотки не соединить',
    },
    'electrical.tray.parallel': {
      en: 'These trays are parallel and don’t meet',
      cn: '这些桥架平行，没有交点',
      tw: '這些橋架平行，沒有交點',
      ru: 'Эти лотки параллельны и не пересекаются',
    },
    'electrical.tray.noRoom': {
      en: 'There is no room for the fitting: a tray would be shorter than it',
      cn: '桥架太短，放不下配件',
      tw: '橋架太短，放不下配件',
      ru: 'Соединителю не хватает места: лоток короче него',
    },
    'electrical.tray.taken': {
      en: 'One of the trays has a fitting there already',
      cn: '其中一段桥架在此处已有配件',
      tw: '其中一段橋架在此處已有配件',
      ru: 'У одного из лотков там уже есть соединитель',
    },
    'electrical.tray.pickTray': {
      en: 'There is no other tray',
      cn: '此处没有其他桥架',
      tw: '此處沒有其他橋架',
      ru: 'Здесь нет другого лотка',
    },
    'electrical.tray.notInLine': {
      en: 'Only trays in line can become one',
      cn: '只有同一直线上的桥架才能合并',
      tw: '只有同一直線上的橋架才能合併',
      ru: 'Объединить можно только лотки на одной прямой',
    },
    'electrical.tray.between': {
      en: 'A fitting stands between the trays',
      cn: '两段桥架之间有配件',
      tw: '兩段橋架之間有配件',
      ru: 'Между лотками стоит соединитель',
    },
    'electrical.tray.verticalMode': { en: 'At that height', cn: '标高基准', tw: '標高基準', ru: 'На отметке' },
    'electrical.tray.vertical.bottom': { en: 'Bottom', cn: '底部', tw: '底部', ru: 'Низ' },
    'electrical.tray.vertical.mid': { en: 'Middle', cn: '中部', tw: '中部', ru: 'Середина' },
    'electrical.tray.vertical.top': { en: 'Top', cn: '顶部', tw: '頂部', ru: 'Верх' },
    'electrical.tray.verticalOffset': { en: 'Higher by', cn: '垂直偏移', tw: '垂直偏移', ru: 'Выше на' },
    'electrical.tray.horizontalMode': { en: 'Points lie on', cn: '水平对齐', tw: '水平對齊', ru: 'Точки лежат на' },
    'electrical.tray.horizontal.mid': { en: 'Center line', cn: '中心线', tw: '中心線', ru: 'Оси' },
    'electrical.tray.horizontal.top': { en: 'Left side', cn: '左边线', tw: '左邊線', ru: 'Левой стороне' },
    'electrical.tray.horizontal.bottom': { en: 'Right side', cn: '右边线', tw: '右邊線', ru: 'Правой стороне' },
    'electrical.tray.horizontalOffset': {
      en: 'Further to the left',
      cn: '水平偏移',
      tw: '水平偏移',
      ru: 'Сдвиг влево',
    },
  },
})
