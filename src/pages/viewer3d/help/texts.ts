/*
 * Holds the wording of the measuring help in four languages, as one flat table that is built when
 * the module is loaded. Each entry goes through a small helper that turns four strings, given by
 * position, into one object with a field for each language. No language is chosen here and nothing
 * is put into the strings at run time, so a reader picks an entry by its key and then the field it
 * wants. The sentences tell how clicks, dragging and results behave, so a change of that behaviour
 * has to be followed in all four wordings of an entry.
 */
import type { Texts } from '#common/feature.ts'

/**
 * Takes the wordings in the fixed order English, simplified Chinese, traditional Chinese, Russian.
 * All four are plain strings, so the compiler reports a missing one but not two that were swapped,
 * and the two Chinese ones are easily mixed up. For example, texts('Results', '测量结果', '測量結果',
 * 'Результаты') gives an object whose cn is '测量结果' and whose tw is '測量結果'.
 */
const texts = (en: string, cn: string, tw: string, ru: string): Texts => ({ en, cn, tw, ru })

/**
 * The key type is any string, so a misspelled key is not reported by this type and gives undefined
 * at run time. Readonly keeps typed code from replacing entries, but freezes nothing. The two
 * Chinese wordings can't be made from each other by exchanging characters: a row of the list is 行
 * in cn and 列 in tw, clicking is 单击 and 點擊, and xyz stands in “” in one and in 「」 in the other.
 * Typographic quotation marks inside the texts also need no escaping between the single quotes of
 * the code.
 */
export const helpTexts: Readonly<Record<string, Texts>> = {
  'help.title': texts('Measuring models', '测量模型', '測量模型', 'Измерение моделей'),
  'help.functions': texts('What can be measured', '可以测量的内容', '可以測量的內容', 'Что можно измерить'),
  'help.results': texts('Results', '测量结果', '測量結果', 'Результаты'),

  'help.intelligent_measure': texts(
    'Click a point, an edge or a face, and it tells its coordinates, length, radius or area. A second click gives the distance between the two, and the angle if they lean.',
    '单击点、边或面，显示其坐标、长度、半径或面积。再单击另一个对象，显示两者的距离；若不平行，还显示夹角。',
    '點擊點、邊或面，顯示其座標、長度、半徑或面積。再點擊另一個物件，顯示兩者的距離；若不平行，還顯示夾角。',
    'Щёлкните точку, ребро или грань: появятся координаты, длина, радиус или площадь. Второй щелчок даёт расстояние между ними, а если они не параллельны, и угол.',
  ),
  'help.distance': texts(
    'Click two points, edges or faces. You get the shortest way between them, and for round ones also the distance of their centers.',
    '单击两个点、边或面，得到最短距离；圆形对象还显示中心距。',
    '點擊兩個點、邊或面，得到最短距離；圓形物件還顯示中心距。',
    'Щёлкните две точки, два ребра или две грани. Получится кратчайшее расстояние, а для круглых ещё и расстояние между центрами.',
  ),
  'help.angle': texts(
    'Click two straight edges, flat faces or round faces, whose axes count.',
    '单击两条直边、两个平面，或以轴线计算的圆柱面、圆锥面。',
    '點擊兩條直邊、兩個平面，或以軸線計算的圓柱面、圓錐面。',
    'Щёлкните два прямых ребра, две плоские грани или круглые грани: у них считается ось.',
  ),
  'help.length': texts(
    'Click an edge for its length, or a face for its outline and those of its holes. Several lengths are added up.',
    '单击边得到长度，单击面得到外轮廓和孔轮廓的周长。多个长度自动求和。',
    '點擊邊得到長度，點擊面得到外輪廓和孔輪廓的周長。多個長度自動求和。',
    'Щёлкните ребро, чтобы узнать длину, или грань, чтобы узнать её контур и контуры отверстий. Длины складываются.',
  ),
  'help.radius': texts(
    'Click a round edge or a round face.',
    '单击圆形的边或曲面。',
    '點擊圓形的邊或曲面。',
    'Щёлкните круглое ребро или круглую грань.',
  ),
  'help.area': texts(
    'Click a face. Several areas are added up.',
    '单击面。多个面积自动求和。',
    '點擊面。多個面積自動求和。',
    'Щёлкните грань. Площади складываются.',
  ),
  'help.volume': texts(
    'Click parts, or drag a rectangle: to the right it takes what lies wholly inside, to the left whatever it touches. With the Shift key parts behind others count as well.',
    '单击零件，或拖出矩形：向右拖只选完全在内的零件，向左拖选所有接触到的零件。按住 Shift 键还包括被遮挡的零件。',
    '點擊零件，或拖出矩形：向右拖只選完全在內的零件，向左拖選所有接觸到的零件。按住 Shift 鍵還包括被遮擋的零件。',
    'Щёлкайте детали или обведите их рамкой: вправо она берёт то, что целиком внутри, влево всё, чего касается. С клавишей Shift берутся и закрытые другими.',
  ),
  'help.coordinate': texts(
    'Click a corner, a middle or a center.',
    '单击角点、中点或圆心。',
    '點擊角點、中點或圓心。',
    'Щёлкните угол, середину или центр.',
  ),
  'help.project_area': texts(
    'Click a face to learn how large it looks along each axis.',
    '单击面，得到沿各坐标轴看到的面积。',
    '點擊面，得到沿各座標軸看到的面積。',
    'Щёлкните грань, чтобы узнать, какой она видна вдоль каждой оси.',
  ),
  'help.DIC': texts(
    'Click the wall of a hole, or its rim.',
    '单击孔壁或孔的边缘。',
    '點擊孔壁或孔的邊緣。',
    'Щёлкните стенку отверстия или его край.',
  ),
  'help.DEC': texts(
    'Click a shaft, or its rim.',
    '单击轴或轴的边缘。',
    '點擊軸或軸的邊緣。',
    'Щёлкните вал или его край.',
  ),
  'help.thread_gauge': texts(
    'Click a cylinder for its diameter and its length.',
    '单击圆柱面，得到直径和长度。',
    '點擊圓柱面，得到直徑和長度。',
    'Щёлкните цилиндр, чтобы узнать диаметр и длину.',
  ),
  'help.ruler': texts(
    'Click an edge for its length, or first a face or a point and then something else for their distance.',
    '单击边得到长度；先单击面或点，再单击另一个对象，得到两者的距离。',
    '點擊邊得到長度；先點擊面或點，再點擊另一個物件，得到兩者的距離。',
    'Щёлкните ребро, чтобы узнать длину, или сначала грань или точку, а затем что-то ещё, чтобы узнать расстояние.',
  ),
  'help.DDVC': texts(
    'Click a round edge for its radius, or two other things for their distance.',
    '单击圆边得到半径，单击其他两个对象得到距离。',
    '點擊圓邊得到半徑，點擊其他兩個物件得到距離。',
    'Щёлкните круглое ребро, чтобы узнать радиус, или два других объекта, чтобы узнать расстояние.',
  ),
  'help.DDTC': texts('As the caliper.', '与游标卡尺相同。', '與游標卡尺相同。', 'Как штангенциркуль.'),

  'help.snap': texts(
    'Near a corner, a middle or a center the pointer catches that point and marks it. What is marked is what is measured.',
    '指针靠近角点、中点或圆心时会捕捉并标出该点，测量的就是标出的点。',
    '指標靠近角點、中點或圓心時會捕捉並標出該點，測量的就是標出的點。',
    'Возле угла, середины или центра указатель цепляется за эту точку и отмечает её. Измеряется то, что отмечено.',
  ),
  'help.windows': texts(
    'Each result stands in a small window that is tied to its place. Drag it by its title, widen it at its right edge. “xyz” shows what a distance covers along each axis.',
    '每个结果显示在与测量位置相连的小窗口中。拖动标题可移动，拖动右边缘可加宽。“xyz”显示距离沿各轴的分量。',
    '每個結果顯示在與測量位置相連的小視窗中。拖動標題可移動，拖動右邊緣可加寬。「xyz」顯示距離沿各軸的分量。',
    'Каждый результат стоит в окошке, привязанном к своему месту. Его двигают за заголовок и расширяют за правый край. «xyz» показывает, сколько расстояние занимает вдоль каждой оси.',
  ),
  'help.units': texts(
    'Unit and decimals count for all results, also for those that are there already.',
    '单位和小数位数适用于所有结果，包括已有的结果。',
    '單位和小數位數適用於所有結果，包括已有的結果。',
    'Единица и число знаков действуют для всех результатов, и для уже имеющихся.',
  ),
  'help.rows': texts(
    'Click a row of the list to see a distance as it looks on a plane, or to tell the result in another coordinate system.',
    '单击列表中的一行，可查看距离在某个平面上的投影，或改用另一个坐标系表示结果。',
    '點擊清單中的一列，可查看距離在某個平面上的投影，或改用另一個座標系表示結果。',
    'Щёлкните строку списка, чтобы увидеть расстояние на плоскости или получить результат в другой системе координат.',
  ),
  'help.moved': texts(
    'A result tells about parts where they stood. While they are moved it is hidden, and it comes back with them.',
    '结果对应零件测量时的位置。零件移动后结果隐藏，零件复位后重新显示。',
    '結果對應零件測量時的位置。零件移動後結果隱藏，零件復位後重新顯示。',
    'Результат относится к месту, где стояли детали. Пока они сдвинуты, он скрыт, и возвращается вместе с ними.',
  ),
}
