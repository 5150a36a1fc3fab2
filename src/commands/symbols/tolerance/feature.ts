/*
 * Registers the commands for placing and for editing tolerance frames, together with the tool, the
 * icon and the messages in four languages. The code of the commands stays out of the first load:
 * each registration holds a loader that imports its module when the command is needed. Command
 * names, message keys and the tool's action are tied by plain strings, so a renamed command has to
 * be renamed in each of them.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The modules export their classes by name, while the lazy loader is given an object with a
 * `default`; that is why the loaders below wrap the class.
 */
const create = () => import('./createToleranceCmd.ts')
const update = () => import('./updateGBFcfCmd.ts')

/**
 * Editing is declared for two entity types because its jig accepts both kinds of frame. The keys
 * under `noun.tolerance.sign` end in the names of the sign table in `toleranceText.ts`: `flatness`
 * there needs `noun.tolerance.sign.flatness` here, so a new sign takes an entry in both places.
 */
export default feature({
  commands: [
    {
      name: 'createTolerance',
      keys: ['TOL'],
      cmd: lazyCmd(async () => ({ default: (await create()).CreateToleranceCmd })),
    },
    {
      name: 'updateGBFcf',
      keys: ['TOLEDIT'],
      cmd: lazyCmd(async () => ({ default: (await update()).UpdateGBFcfCmd })),
      spec: { edits: ['GB fcf', 'featureControlFrame'] },
      internal: true,
    },
  ],
  tools: [{ place: 'annotate', order: 22, item: { action: { cmd: 'createTolerance' } } }],
  icons: { createTolerance: 'M3 6h18v8H3zM9 6v8M15 6v8M6 8v4M4 10h4M11 10h2M17 12l1-4 1 4M3 20l4-6M3 20l.500-3' },
  messages: {
    'cmd.createTolerance': { en: 'Tolerance frame', cn: '形位公差', tw: '形位公差', ru: 'Допуск формы и положения' },
    'cmd.updateGBFcf': { en: 'Edit tolerance frame', cn: '编辑形位公差', tw: '編輯形位公差', ru: 'Изменить допуск' },
    'step.updateGbFcf': { en: 'Edit tolerance frame', cn: '编辑形位公差', tw: '編輯形位公差', ru: 'Изменить допуск' },
    'cmd.tolerance.value': { en: 'Enter the tolerance', cn: '输入公差值', tw: '輸入公差值', ru: 'Введите допуск' },
    'cmd.tolerance.first': {
      en: 'Enter the datum letter',
      cn: '输入基准字母',
      tw: '輸入基準字母',
      ru: 'Введите букву базы',
    },
    'noun.tolerance.sign': { en: 'Characteristic', cn: '特征符号', tw: '特徵符號', ru: 'Вид допуска' },
    'noun.tolerance.value': { en: 'Tolerance', cn: '公差值', tw: '公差值', ru: 'Допуск' },
    'noun.tolerance.first': { en: 'First datum', cn: '基准一', tw: '基準一', ru: 'Первая база' },
    'noun.tolerance.second': { en: 'Second datum', cn: '基准二', tw: '基準二', ru: 'Вторая база' },
    'noun.tolerance.third': { en: 'Third datum', cn: '基准三', tw: '基準三', ru: 'Третья база' },
    'noun.tolerance.sign.straightness': { en: 'Straightness', cn: '直线度', tw: '直線度', ru: 'Прямолинейность' },
    'noun.tolerance.sign.flatness': { en: 'Flatness', cn: '平面度', tw: '平面度', ru: 'Плоскостность' },
    'noun.tolerance.sign.roundness': { en: 'Roundness', cn: '圆度', tw: '圓度', ru: 'Круглость' },
    'noun.tolerance.sign.cylindricity': { en: 'Cylindricity', cn: '圆柱度', tw: '圓柱度', ru: 'Цилиндричность' },
    'noun.tolerance.sign.lineProfile': { en: 'Line profile', cn: '线轮廓度', tw: '線輪廓度', ru: 'Профиль линии' },
    'noun.tolerance.sign.surfaceProfile': {
      en: 'Surface profile',
      cn: '面轮廓度',
      tw: '面輪廓度',
      ru: 'Профиль поверхности',
    },
    'noun.tolerance.sign.parallelism': { en: 'Parallelism', cn: '平行度', tw: '平行度', ru: 'Параллельность' },
    'noun.tolerance.sign.squareness': { en: 'Squareness', cn: '垂直度', tw: '垂直度', ru: 'Перпендикулярность' },
    'noun.tolerance.sign.angularity': { en: 'Angularity', cn: '倾斜度', tw: '傾斜度', ru: 'Наклон' },
    'noun.tolerance.sign.position': { en: 'Position', cn: '位置度', tw: '位置度', ru: 'Позиционный допуск' },
    'noun.tolerance.sign.concentricity': { en: 'Concentricity', cn: '同轴度', tw: '同軸度', ru: 'Соосность' },
    'noun.tolerance.sign.symmetry': { en: 'Symmetry', cn: '对称度', tw: '對稱度', ru: 'Симметричность' },
    'noun.tolerance.sign.runout': { en: 'Run-out', cn: '圆跳动', tw: '圓跳動', ru: 'Биение' },
    'noun.tolerance.sign.totalRunout': { en: 'Total run-out', cn: '全跳动', tw: '全跳動', ru: 'Полное биение' },
  },
})
