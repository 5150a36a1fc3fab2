/*
 * Registers the duct fittings: the commands that make them, the one that edits them, and their
 * panels, tools, menus, icons and texts. Commands and panels are loaded through imports inside
 * functions, when they are asked for. The menus lead both ways: a duct offers the commands for
 * fittings, and a fitting offers to draw a duct. Names hold the parts together, so a new fitting
 * needs its command, its icon and its 'cmd.' message under the same name.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { HvacType } from '../../names.ts'
import { hvacTool } from '../../menu/bar.ts'

/**
 * Elbow, reducer, tee and four-way share this one command, so a change in its module touches the
 * four of them. Their entries differ in nothing but name and keys, so the name is what tells which
 * fitting is wanted. The offset bend has a module of its own.
 */
const fitting = modelCmd(() => import('./fittingCmd.ts'))
/**
 * These are the types of the entities, which are not the names of the commands: a tee is placed by
 * 'threeWay' but stored as AirDuctTee. The five fittings are listed twice below, once for the
 * types that 'updateDuctFitting' edits and once for the context menu, so a further type belongs in
 * both lists. AIR_DUCT is not a fitting; it is here for the menu of the ducts.
 */
const { AIR_DUCT, AirDuctElbow, AirDuctTee, AirDuctFourWay, REDUCER, ZIG_ZAG_BEND } = HvacType
/**
 * The names of the commands, in the order in which the tools are registered and the menu of a duct
 * lists them. The first one gets leads: true, since its index 0 is falsy, so a name put before
 * 'airDuctElbow' would take that over. The icons are found by the same names.
 */
const names = ['airDuctElbow', 'reducer', 'threeWay', 'airDuctFourWay', 'zigZagBend']

/**
 * Some message keys are put together elsewhere, so a search for the whole key may not find its
 * use. FittingDefaults joins kind and shape: the rectangular elbows get 'hvac.fitting.elbow.rect'.
 * There are such titles just for some pairs, so when another shape gets a second style and thus a
 * row, it needs its title here too. The Chinese words after 'hvac.style.' are parts of keys and
 * stay as they are; what is translated are the texts beside them, one for each of the four
 * languages.
 */
export default feature({
  commands: [
    { name: 'airDuctElbow', keys: ['FGWT'], cmd: fitting },
    { name: 'reducer', keys: ['FGBJ'], cmd: fitting },
    { name: 'threeWay', keys: ['FGST'], cmd: fitting },
    { name: 'airDuctFourWay', keys: ['FGSIT'], cmd: fitting },
    { name: 'zigZagBend', keys: ['FGYZ'], cmd: modelCmd(() => import('./zigZagBendCmd.ts')) },
    {
      name: 'updateDuctFitting',
      cmd: lazyCmd(() => import('./updateFittingCmd.ts')),
      spec: { edits: [AirDuctElbow, AirDuctTee, AirDuctFourWay, REDUCER, ZIG_ZAG_BEND] },
      internal: true,
    },
  ],
  panels: {
    'field.fittingStyle': () => import('./FittingStyleField.tsx'),
    'ductSetting.fittings': () => import('./FittingDefaults.tsx'),
  },
  tools: names.map((name, i) => hvacTool('fittings', name, i ? {} : { leads: true })),
  contextMenu: {
    [AIR_DUCT]: names,
    ...Object.fromEntries(
      [AirDuctElbow, AirDuctTee, AirDuctFourWay, REDUCER, ZIG_ZAG_BEND].map((type) => [type, ['drawAirDuct']]),
    ),
  },
  icons: {
    airDuctElbow: 'M3 4h6a11 11 0 0 1 11 11v6M3 12h6a3 3 0 0 1 3 3v6M3 4v8M12 21h8',
    reducer: 'M3 4v16M21 8v8M3 4h4l10 4h4M3 20h4l10-4h4',
    threeWay: 'M3 13h5a3 3 0 0 0 3-3V3h7v10h3M3 20h18M3 13v7M21 13v7M11 3h7',
    zigZagBend: 'M3 4h4c6 0 5 8 10 8h4v8h-4C9 20 10 12 7 12H3zM21 12v8',
    airDuctFourWay: 'M9 3v4a2 2 0 0 1-2 2H3v6h4a2 2 0 0 1 2 2v4h6v-4a2 2 0 0 1 2-2h4V9h-4a2 2 0 0 1-2-2V3z',
  },
  messages: {
    'cmd.airDuctElbow': { en: 'Duct elbow', cn: '风管弯头', tw: '風管彎頭', ru: 'Отвод воздуховода' },
    'cmd.reducer': { en: 'Duct reducer', cn: '风管变径', tw: '風管變徑', ru: 'Переход воздуховода' },
    'cmd.threeWay': { en: 'Duct tee', cn: '风管三通', tw: '風管三通', ru: 'Тройник воздуховода' },
    'cmd.airDuctFourWay': { en: 'Duct four-way', cn: '风管四通', tw: '風管四通', ru: 'Крестовина воздуховода' },
    'cmd.zigZagBend': { en: 'Offset bend', cn: '乙字弯', tw: '乙字彎', ru: 'Утка' },
    'hvac.zigZag.first': {
      en: 'Click the duct that goes on, near its end',
      cn: '请在靠近端部处点选第一根风管',
      tw: '請在靠近端部處點選第一根風管',
      ru: 'Укажите первый воздуховод у того конца, который продолжается',
    },
    'hvac.zigZag.second': {
      en: 'Click the parallel duct into which it leads',
      cn: '请点选与其平行的第二根风管',
      tw: '請點選與其平行的第二根風管',
      ru: 'Укажите параллельный воздуховод, в который он переходит',
    },
    'hvac.zigZag.parallel': {
      en: 'An offset bend joins two parallel ducts',
      cn: '乙字弯只能连接两根平行的风管',
      tw: '乙字彎只能連接兩根平行的風管',
      ru: 'Утка соединяет два параллельных воздуховода',
    },
    'hvac.zigZag.sameWidth': {
      en: 'Both ducts have to be equally wide',
      cn: '两根风管的宽度必须相同',
      tw: '兩根風管的寬度必須相同',
      ru: 'Ширина обоих воздуховодов должна совпадать',
    },
    'hvac.zigZag.tooNarrow': {
      en: 'The ducts are too near to each other for this bend: choose another angle, length or radius',
      cn: '两根风管距离太近，请修改角度、长度或半径',
      tw: '兩根風管距離太近，請修改角度、長度或半徑',
      ru: 'Воздуховоды слишком близко для этой утки: измените угол, длину или радиус',
    },
    'hvac.zigZag.noDucts': {
      en: 'Two elbows need a duct on each side',
      cn: '两侧都有风管时才能改为两个弯头',
      tw: '兩側都有風管時才能改為兩個彎頭',
      ru: 'Для двух отводов нужен воздуховод с каждой стороны',
    },
    'cmd.updateDuctFitting': { en: 'Duct fitting', cn: '修改管件', tw: '修改管件', ru: 'Фасонная часть' },

    'hvac.fitting.how': { en: 'Way of working', cn: '方式', tw: '方式', ru: 'Способ' },
    'hvac.fitting.joint': { en: 'Join ducts', cn: '连接', tw: '連接', ru: 'Соединить воздуховоды' },
    'hvac.fitting.arrangement': { en: 'Place alone', cn: '布置', tw: '佈置', ru: 'Поставить отдельно' },
    'hvac.fitting.radius': { en: 'Radius in widths', cn: '曲率半径倍数', tw: '曲率半徑倍數', ru: 'Радиус в ширинах' },
    'hvac.fitting.calcWay': { en: 'Given by its', cn: '计算方式', tw: '計算方式', ru: 'Определяется' },
    'hvac.fitting.reverse': { en: 'Turn the inlet round', cn: '入口反向', tw: '入口反向', ru: 'Поменять вход' },
    'hvac.fitting.widthA': { en: 'Inlet, width', cn: '入口宽度', tw: '入口寬度', ru: 'Вход, ширина' },
    'hvac.fitting.widthB': { en: 'Outlet, width', cn: '出口宽度', tw: '出口寬度', ru: 'Выход, ширина' },
    'hvac.fitting.widthC': { en: 'Branch, width', cn: '支管宽度', tw: '支管寬度', ru: 'Отвод, ширина' },
    'hvac.fitting.widthD': {
      en: 'Other branch, width',
      cn: '另一支管宽度',
      tw: '另一支管寬度',
      ru: 'Второй отвод, ширина',
    },
    'hvac.fitting.thicknessA': { en: 'Inlet, height', cn: '入口高度', tw: '入口高度', ru: 'Вход, высота' },
    'hvac.fitting.thicknessB': { en: 'Outlet, height', cn: '出口高度', tw: '出口高度', ru: 'Выход, высота' },
    'hvac.fitting.thicknessC': { en: 'Branch, height', cn: '支管高度', tw: '支管高度', ru: 'Отвод, высота' },
    'hvac.fitting.thicknessD': {
      en: 'Other branch, height',
      cn: '另一支管高度',
      tw: '另一支管高度',
      ru: 'Второй отвод, высота',
    },

    'hvac.reducer.widthA': { en: 'First end, width', cn: '一端宽度', tw: '一端寬度', ru: 'Первый конец, ширина' },
    'hvac.reducer.widthB': { en: 'Second end, width', cn: '另一端宽度', tw: '另一端寬度', ru: 'Второй конец, ширина' },
    'hvac.reducer.thicknessA': { en: 'First end, height', cn: '一端高度', tw: '一端高度', ru: 'Первый конец, высота' },
    'hvac.reducer.thicknessB': {
      en: 'Second end, height',
      cn: '另一端高度',
      tw: '另一端高度',
      ru: 'Второй конец, высота',
    },
    'hvac.fitting.locked': {
      en: 'A duct at this fitting is locked and can’t follow',
      cn: '与管件相连的风管已锁定，无法随之修改',
      tw: '與管件相連的風管已鎖定，無法隨之修改',
      ru: 'Воздуховод у этой фасонной части заблокирован и не может последовать',
    },

    'hvac.fitting.elbow.rect': { en: 'Rectangular elbows', cn: '矩形弯头', tw: '矩形彎頭', ru: 'Прямоугольные отводы' },
    'hvac.fitting.airDuctTee.rect': {
      en: 'Rectangular tees',
      cn: '矩形三通',
      tw: '矩形三通',
      ru: 'Прямоугольные тройники',
    },
    'hvac.fitting.airDuctTee.circle': { en: 'Round tees', cn: '圆形三通', tw: '圓形三通', ru: 'Круглые тройники' },
    'hvac.fitting.airDuctFour.rect': {
      en: 'Rectangular four-ways',
      cn: '矩形四通',
      tw: '矩形四通',
      ru: 'Прямоугольные крестовины',
    },

    'hvac.style.内外圆弧': { en: 'Rounded', cn: '内外圆弧', tw: '內外圓弧', ru: 'Скруглённый' },
    'hvac.style.内弧线导流': { en: 'With guide vanes', cn: '内弧线导流', tw: '內弧線導流', ru: 'С направляющими' },
    'hvac.style.内弧线筛板消声': {
      en: 'Silencer with perforated plates',
      cn: '内弧线筛板消声',
      tw: '內弧線篩板消聲',
      ru: 'Шумоглушитель с перфорацией',
    },
    'hvac.style.内弧线隔板消声': {
      en: 'Silencer with baffles',
      cn: '内弧线隔板消声',
      tw: '內弧線隔板消聲',
      ru: 'Шумоглушитель с перегородками',
    },
    'hvac.style.分段拟合': { en: 'In segments', cn: '分段拟合', tw: '分段擬合', ru: 'Сегментный' },
    'hvac.style.normal': { en: 'With a bent branch', cn: '弧形三通', tw: '弧形三通', ru: 'С плавным отводом' },
    'hvac.style.T': { en: 'T-shaped', cn: 'T形三通', tw: 'T形三通', ru: 'Т-образный' },
    'hvac.style.miterR': { en: 'With a cut corner', cn: '斜接三通', tw: '斜接三通', ru: 'Со скосом' },
    'hvac.style.ordinary': { en: 'Straight branch', cn: '普通三通', tw: '普通三通', ru: 'Прямая врезка' },
    'hvac.style.Y': { en: 'Y-shaped', cn: 'Y形三通', tw: 'Y形三通', ru: 'Y-образный' },
    'hvac.style.radiusFour': { en: 'Rounded', cn: '弧形四通', tw: '弧形四通', ru: 'Скруглённая' },
    'hvac.style.verticalFour': { en: 'With sharp corners', cn: '直角四通', tw: '直角四通', ru: 'С острыми углами' },
    'hvac.style.commonFour': { en: 'Round', cn: '圆形四通', tw: '圓形四通', ru: 'Круглая' },
    'hvac.style.rectReducer': { en: 'Rectangular', cn: '矩形变径', tw: '矩形變徑', ru: 'Прямоугольный' },
    'hvac.style.circleReducer': { en: 'Round', cn: '圆形变径', tw: '圓形變徑', ru: 'Круглый' },
    'hvac.style.双弧': { en: 'Two arcs', cn: '双弧', tw: '雙弧', ru: 'Две дуги' },
    'hvac.style.cornerJoint': { en: 'Slanted piece', cn: '角接', tw: '角接', ru: 'Наклонный участок' },
    'hvac.style.twoElbows': { en: 'Two elbows', cn: '两个弯头', tw: '兩個彎頭', ru: 'Два отвода' },

    'hvac.fitting.pick.elbow': {
      en: 'Select the two ducts to join, then Enter',
      cn: '请选择要连接的两根风管，按回车确认',
      tw: '請選擇要連接的兩根風管，按 Enter 確認',
      ru: 'Выберите два воздуховода и нажмите Enter',
    },
    'hvac.fitting.pick.reducer': {
      en: 'Select two ducts in line, or a duct and a fitting, then Enter',
      cn: '请选择两个平行的连接对象，按回车确认',
      tw: '請選擇兩個平行的連接對象，按 Enter 確認',
      ru: 'Выберите два воздуховода на одной прямой или воздуховод и фасонную часть и нажмите Enter',
    },
    'hvac.fitting.pick.airDuctTee': {
      en: 'Select two or three ducts that meet, then Enter',
      cn: '请选择要连接的两根或三根风管，按回车确认',
      tw: '請選擇要連接的兩根或三根風管，按 Enter 確認',
      ru: 'Выберите два или три воздуховода и нажмите Enter',
    },
    'hvac.fitting.pick.airDuctFour': {
      en: 'Select two to four ducts that cross, then Enter',
      cn: '请选择两到四根相交的风管，按回车确认',
      tw: '請選擇兩到四根相交的風管，按 Enter 確認',
      ru: 'Выберите от двух до четырёх пересекающихся воздуховодов и нажмите Enter',
    },
    'hvac.threeWay.selectMainAirDuct': {
      en: 'Click the main duct, which runs through',
      cn: '请选择主风管',
      tw: '請選擇主風管',
      ru: 'Укажите главный воздуховод, который проходит насквозь',
    },
    'hvac.threeWay.clickPosition': {
      en: 'Where the fitting goes',
      cn: '请点取布置位置',
      tw: '請點取佈置位置',
      ru: 'Место фасонной части',
    },
    'hvac.threeWay.notConnect': {
      en: 'These ducts can’t be joined by such a fitting',
      cn: '所选风管无法用此管件连接',
      tw: '所選風管無法用此管件連接',
      ru: 'Эти воздуховоды нельзя соединить такой фасонной частью',
    },
    'hvac.airDuct.elbow.pickDir': {
      en: 'Click the part of the duct that stays',
      cn: '请点取风管要保留的一侧',
      tw: '請點取風管要保留的一側',
      ru: 'Укажите часть воздуховода, которая остаётся',
    },
    'hvac.fitting.justTwo': {
      en: 'An elbow joins two ducts',
      cn: '弯头只能连接两根风管',
      tw: '彎頭只能連接兩根風管',
      ru: 'Отвод соединяет два воздуховода',
    },
    'hvac.fitting.taken': {
      en: 'This end of a duct is in another fitting already',
      cn: '风管的这一端已连接其他管件',
      tw: '風管的這一端已連接其他管件',
      ru: 'Этот конец воздуховода уже занят другой фасонной частью',
    },
    'hvac.reducer.justTwoObject': {
      en: 'A reducer joins exactly two objects',
      cn: '变径只能连接两个对象',
      tw: '變徑只能連接兩個對象',
      ru: 'Переход соединяет ровно два объекта',
    },
    'hvac.reducer.wrongType': {
      en: 'One of them has to be a duct',
      cn: '其中一个对象必须是风管',
      tw: '其中一個對象必須是風管',
      ru: 'Один из объектов должен быть воздуховодом',
    },
    'hvac.fitting.noRoom': {
      en: 'There is no room for the fitting: a duct would be shorter than it',
      cn: '风管太短，放不下管件',
      tw: '風管太短，放不下管件',
      ru: 'Фасонной части не хватает места: воздуховод короче её',
    },
    'hvac.fitting.notStraight': {
      en: 'Two of the ducts have to be in line',
      cn: '其中两根风管必须在同一直线上',
      tw: '其中兩根風管必須在同一直線上',
      ru: 'Два воздуховода должны лежать на одной прямой',
    },
    'hvac.fitting.parallel': {
      en: 'These ducts are parallel and don’t meet',
      cn: '这些风管平行，没有交点',
      tw: '這些風管平行，沒有交點',
      ru: 'Эти воздуховоды параллельны и не пересекаются',
    },
    'hvac.fitting.notJoined': {
      en: 'Another duct can begin here when each end of the fitting has its duct',
      cn: '管件各端都连接风管后才能从此处引出',
      tw: '管件各端都連接風管後才能從此處引出',
      ru: 'Отсюда можно вести воздуховод, когда все концы фасонной части заняты',
    },
    'hvac.reducer.mustBeParallel': {
      en: 'A reducer joins what lies in line',
      cn: '变径只能连接同一直线上的对象',
      tw: '變徑只能連接同一直線上的對象',
      ru: 'Переход соединяет то, что лежит на одной прямой',
    },
  },
})
