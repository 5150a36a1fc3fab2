/*
 * Registers the vocabulary of the discipline in four languages and reports which library symbols a
 * drawing needs for its air units. The tables are keyed by the Chinese word, which is both the
 * stored value and the Chinese text, and hold the other three languages in a fixed order. The
 * names of duct systems are built from those of the systems, and messagesOf turns all three tables
 * into messages under the ids made by hvacKeyToIntlId. Apart from the texts, a listener set up in
 * init adds symbol ids to the set that travels with the event.
 */
import { feature, type Texts } from '#common/feature.ts'
import { isSymbolId } from '#common/ids.ts'
import { recordsIn } from '#common/objects.ts'
import { ductsOf, type HvacWord, hvacKeyToIntlId, type SystemName } from './names.ts'

/**
 * The order of the three texts matters: messagesOf takes them by position, and swapped languages
 * would still pass the type check.
 */
type Names<K extends string> = Record<K, [en: string, tw: string, ru: string]>

const systems: Names<SystemName> = {
  回风: ['Return air', '回風', 'Рециркуляция'],
  加压送风: ['Pressurisation', '加壓送風', 'Подпор воздуха'],
  净化: ['Clean room air', '淨化', 'Чистые помещения'],
  排风: ['Exhaust air', '排風', 'Вытяжка'],
  排烟: ['Smoke extraction', '排煙', 'Дымоудаление'],
  送风: ['Supply air', '送風', 'Приток'],
  通风: ['Ventilation', '通風', 'Вентиляция'],
  新风: ['Fresh air', '新風', 'Наружный воздух'],
}

/**
 * The type asks for every word that is neither a system nor a duct name made from one, so a new
 * HvacWord without a translation here does not compile.
 */
const others: Names<Exclude<HvacWord, SystemName | ReturnType<typeof ductsOf>>> = {
  镀锌钢板: ['Galvanised sheet steel', '鍍鋅鋼板', 'Оцинкованная листовая сталь'],
  钢板风道: ['Sheet steel', '鋼板風道', 'Листовая сталь'],
  混凝土风道: ['Concrete', '混凝土風道', 'Бетон'],
  胶合板: ['Plywood', '膠合板', 'Фанера'],
  木风道: ['Wood', '木風道', 'Дерево'],
  普通钢管: ['Steel pipe', '普通鋼管', 'Стальная труба'],
  不锈钢管: ['Stainless steel pipe', '不鏽鋼管', 'Труба из нержавеющей стали'],
  塑料: ['Plastic', '塑膠', 'Пластик'],
  铸铁管: ['Cast iron pipe', '鑄鐵管', 'Чугунная труба'],

  风管单线: ['Ducts', '風管單線', 'Воздуховоды'],
  中心线: ['Center lines', '中心線', 'Осевые линии'],
  端线: ['End lines', '端線', 'Торцы'],
  立管: ['Risers', '立管', 'Стояки'],
  法兰: ['Flanges', '法蘭', 'Фланцы'],
  设备: ['Equipment', '設備', 'Оборудование'],
  阀门: ['Valves', '閥門', 'Арматура'],
  水管阀件: ['Pipe valves', '水管閥件', 'Трубная арматура'],
  电动阀门: ['Electric valves', '電動閥門', 'Электроарматура'],
  风管: ['Fittings', '風管', 'Фасонные части'],
  标注: ['Labels', '標註', 'Обозначения'],
  管线: ['Pipes', '管線', 'Трубы'],
  文字: ['Texts', '文字', 'Надписи'],
  配件: ['Accessories', '配件', 'Принадлежности'],

  方形风口: ['Square vents', '方形風口', 'Квадратные решётки'],
  圆形风口: ['Round vents', '圓形風口', 'Круглые диффузоры'],
  条缝风口: ['Slot vents', '條縫風口', 'Щелевые решётки'],
  百叶风口: ['Louvres', '百葉風口', 'Жалюзийные решётки'],

  空调水: ['Air conditioning', '空調水', 'Кондиционирование'],
  采暖: ['Heating', '採暖', 'Отопление'],
  多联机: ['Multi-split systems', '多聯機', 'Мультизональные системы'],
  热镀锌钢管: ['Galvanised steel', '熱鍍鋅鋼管', 'Оцинкованная сталь'],
  无缝钢管: ['Seamless steel', '無縫鋼管', 'Бесшовная сталь'],
  UPVC管: ['PVC-U', 'UPVC管', 'НПВХ'],
  紫铜管: ['Copper', '紫銅管', 'Медь'],
  空冷供水: ['Chilled water supply', '空冷供水', 'Холодная вода, подача'],
  空冷回水: ['Chilled water return', '空冷回水', 'Холодная вода, обратка'],
  空热供水: ['Heating supply', '空熱供水', 'Отопление, подача'],
  空热回水: ['Heating return', '空熱回水', 'Отопление, обратка'],
  空冷热供水: ['Chilled and heating supply', '空冷熱供水', 'Холод и тепло, подача'],
  空冷热回水: ['Chilled and heating return', '空冷熱回水', 'Холод и тепло, обратка'],
  空冷却供水: ['Cooling water supply', '空冷卻供水', 'Охлаждающая вода, подача'],
  空冷却回水: ['Cooling water return', '空冷卻回水', 'Охлаждающая вода, обратка'],
  空冷凝水: ['Condensate', '空冷凝水', 'Конденсат'],
  冷媒管: ['Refrigerant', '冷媒管', 'Хладагент'],

  无: ['None', '無', 'Нет'],
  箭头: ['Arrow', '箭頭', 'Стрелка'],
  十字: ['Cross', '十字', 'Крест'],
  点: ['Dot', '點', 'Точка'],
  中线: ['On the center line', '中線', 'На оси'],
  '左/上面': ['Left or above', '左/上面', 'Слева или сверху'],
  '右/下面': ['Right or below', '右/下面', 'Справа или снизу'],
}

/**
 * The key itself serves as the Chinese text, so changing a key changes both the message id and
 * what Chinese users read.
 */
const messagesOf = (names: Names<string>): [string, Texts][] =>
  Object.entries(names).map(([cn, [en, tw, ru]]) => [hvacKeyToIntlId(cn), { en, cn, tw, ru }])

/**
 * Derived so that a new system gets its duct name without another entry: 排风 yields "Exhaust air,
 * ducts", "排風管" and "Вытяжка, воздуховоды", under the key that ductsOf makes of it.
 */
const ducts = Object.fromEntries(
  Object.entries(systems).map(([system, [en, tw, ru]]): [string, Names<string>[string]] => [
    ductsOf(system as SystemName),
    [`${en}, ducts`, `${tw}管`, `${ru}, воздуховоды`],
  ]),
)

export default feature({
  /** The sections of air units are symbols of the library: a drawing is shown with them. */
  init({ events }) {
    // The set is shared with whoever raised the event, so ids are added to it and nothing is
    // returned.
    events.editorGetSymbolIds.addEventListener(({ type, data, idSet }) => {
      // Only entities carry the customedProps read below; other kinds of objects are passed over.
      if (type !== 'entity') return
      // The data comes from the drawing and may lack symbolData or hold other things, so each id
      // is checked before it is added.
      for (const { symbolId } of recordsIn(data.customedProps?.symbolData))
        if (isSymbolId(symbolId)) idSet.add(symbolId)
    })
  },
  /** The words of the discipline in the languages of its users. */
  messages: Object.fromEntries([systems, ducts, others].flatMap(messagesOf)),
})
