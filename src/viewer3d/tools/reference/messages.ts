/*
 * Holds the wording for building and listing reference objects in four languages, in one table
 * from message identifier to texts. A small helper turns four strings into one entry, and prompts
 * that several ways of building share are made once and placed under each identifier that needs
 * them. Some identifiers are put together at run time: the lists ask for manage_dialog['…'] with
 * the reference type between the quotes. Everything is built once as the module loads, so the
 * helper and the shared prompts have to stand above the table.
 */
import type { Texts } from '#common/feature.ts'

/**
 * All four parameters are plain strings, so two swapped arguments still compile: the order is
 * English, simplified Chinese, traditional Chinese, Russian. The two Chinese texts stand side by
 * side and may differ by a single character, as in '旋转' and '旋轉', which makes a swap there easy to
 * overlook.
 */
const text = (en: string, cn: string, tw: string, ru: string): Texts => ({ en, cn, tw, ru })

/**
 * The same object stands under four identifiers, one for a point, two for an axis and one for a
 * plane, so a change of wording here reaches them all. An identifier that has to read differently
 * needs a text of its own.
 */
const edge = text('Pick a straight edge', '请选择直线边', '請選擇直線邊', 'Укажите прямое ребро')
/**
 * Follows a prompt for a first edge: both identifiers that use it end in _2 and have an _1 beside
 * them.
 */
const secondEdge = text('Pick the second edge', '请选择第二条边', '請選擇第二條邊', 'Укажите второе ребро')
/**
 * Its place in the sequence varies: it opens the axis through two points, as tip1_1, but comes
 * second for the parallel axis, as tip3_2, so the wording must not call it the first.
 */
const point = text('Pick a point', '请选择点', '請選擇點', 'Укажите точку')
const secondPoint = text('Pick the second point', '请选择第二个点', '請選擇第二個點', 'Укажите вторую точку')
/**
 * The word flat sets it apart from point_tip3, which asks for a round face.
 */
const face = text('Pick a flat face', '请选择平面', '請選擇平面', 'Укажите плоскую грань')
const secondFace = text('Pick the second face', '请选择第二个平面', '請選擇第二個平面', 'Укажите вторую грань')

/**
 * Any string is accepted as a key, so a misspelt identifier compiles and shows only when it is
 * looked up; the spelling has to match the caller's letter by letter. Where a text carries {name},
 * all four languages must keep it, since the object's name goes there. In 1.3 the first number is
 * the reference type and the second the mode. The numbers of the tips don't follow the modes
 * everywhere: two edges that meet are 1.3, while their prompts are point_tip4_1 and point_tip4_2.
 */
export const referenceMessages: Record<string, Texts> = {
  'viewer3d.reference': text('Reference', '参考', '參考', 'Опорные объекты'),
  'viewer3d.reference.createReference': text(
    'Points, axes, planes',
    '创建参考对象',
    '建立參考物件',
    'Точка, ось, плоскость',
  ),
  'viewer3d.reference.manageReference': text(
    'List of reference objects',
    '管理参考对象',
    '管理參考物件',
    'Список опорных объектов',
  ),
  'viewer3d.panel.referneceObj': text('Reference object', '参考对象', '參考物件', 'Опорный объект'),
  'viewer3d.panel.referneceObjManage': text('Reference objects', '参考对象管理', '參考物件管理', 'Опорные объекты'),
  'viewer3d.reference.unsaved': text(
    '"{name}" is not saved: the server did not take it. It is here until the page is closed.',
    '“{name}”未保存：服务器未接受。关闭页面前仍可使用。',
    '「{name}」未儲存：伺服器未接受。關閉頁面前仍可使用。',
    '«{name}» не сохранено: сервер не принял объект. Он останется до закрытия страницы.',
  ),
  'viewer3d.reference.notDeleted': text(
    '"{name}" was not deleted: the server did not do it.',
    '“{name}”未删除：服务器未执行。',
    '「{name}」未刪除：伺服器未執行。',
    '«{name}» не удалено: сервер не выполнил запрос.',
  ),
  'viewer3d.reference.notLoaded': text(
    'The reference objects of this model could not be loaded.',
    '无法加载此模型的参考对象。',
    '無法載入此模型的參考物件。',
    'Не удалось загрузить опорные объекты модели.',
  ),
  'viewer3d.reference.notSaved': text('not saved', '未保存', '未儲存', 'не сохранено'),
  'viewer3d.reference.save': text('Save again', '重新保存', '重新儲存', 'Сохранить снова'),
  'viewer3d.reference.search': text('Search', '搜索', '搜尋', 'Поиск'),
  'viewer3d.reference.none': text('There are none yet.', '暂无对象。', '尚無物件。', 'Пока ничего нет.'),
  'viewer3d.reference.show': text('Show', '显示', '顯示', 'Показать'),
  'viewer3d.reference.edit': text('Change', '修改', '修改', 'Изменить'),
  'viewer3d.reference.remove': text('Delete', '删除', '刪除', 'Удалить'),
  'viewer3d.reference.name': text('Name', '名称', '名稱', 'Имя'),
  'viewer3d.reference.sameName': text('This name is taken.', '该名称已被使用。', '此名稱已被使用。', 'Это имя занято.'),
  'viewer3d.reference.mode': text('Built from', '创建方式', '建立方式', 'Построение'),
  'viewer3d.reference.offset': text('Moved by', '偏移', '偏移', 'Сдвиг'),
  'viewer3d.reference.rotation': text('Turned by', '旋转', '旋轉', 'Поворот'),
  'viewer3d.reference.apply': text('Apply', '应用', '套用', 'Применить'),
  'viewer3d.reference.cancel': text('Cancel', '取消', '取消', 'Отмена'),

  "manage_dialog['1']": text('Point', '参考点', '參考點', 'Точка'),
  "manage_dialog['2']": text('Axis', '参考轴', '參考軸', 'Ось'),
  "manage_dialog['3']": text('Plane', '参考平面', '參考平面', 'Плоскость'),

  'viewer3d.reference.1.0': text('Point of the model', '模型上的点', '模型上的點', 'Точка модели'),
  'viewer3d.reference.1.1': text('Circle', '圆', '圓', 'Окружность'),
  'viewer3d.reference.1.2': text('Round face', '曲面', '曲面', 'Криволинейная грань'),
  'viewer3d.reference.1.3': text('Two edges that meet', '两条边的交点', '兩條邊的交點', 'Пересечение рёбер'),
  'viewer3d.reference.1.4': text('Flat face', '平面', '平面', 'Плоская грань'),
  'viewer3d.reference.2.0': text('Edge', '边', '邊', 'Ребро'),
  'viewer3d.reference.2.1': text('Two points', '两点', '兩點', 'Две точки'),
  'viewer3d.reference.2.2': text('Two flat faces', '两个平面的交线', '兩個平面的交線', 'Пересечение граней'),
  'viewer3d.reference.2.3': text(
    'Parallel to an edge',
    '过点平行于边',
    '過點平行於邊',
    'Параллельно ребру через точку',
  ),
  'viewer3d.reference.2.4': text('Circle or cylinder', '圆或圆柱面的轴', '圓或圓柱面的軸', 'Ось окружности, цилиндра'),
  'viewer3d.reference.2.5': text('Ring', '圆环面的轴', '圓環面的軸', 'Ось тора'),
  'viewer3d.reference.3.0': text('Flat face', '平面', '平面', 'Плоская грань'),
  'viewer3d.reference.3.1': text(
    'Parallel to a face',
    '过点平行于平面',
    '過點平行於平面',
    'Параллельно грани через точку',
  ),
  'viewer3d.reference.3.2': text('Midway between two faces', '两个平面的中面', '兩個平面的中面', 'Посередине граней'),
  'viewer3d.reference.3.3': text('Three points', '三点', '三點', 'Три точки'),
  'viewer3d.reference.3.4': text('Two edges', '两条边', '兩條邊', 'Два ребра'),

  'message.reference_nothing': text(
    'Nothing comes of these. Pick again.',
    '无法由此创建，请重新选择。',
    '無法由此建立，請重新選擇。',
    'Так построить нельзя. Укажите заново.',
  ),
  'message.reference_point_tip0': point,
  'message.reference_point_tip1': text('Pick a circle', '请选择圆', '請選擇圓', 'Укажите окружность'),
  'message.reference_point_tip3': text('Pick a round face', '请选择曲面', '請選擇曲面', 'Укажите криволинейную грань'),
  'message.reference_point_tip4_1': edge,
  'message.reference_point_tip4_2': secondEdge,
  'message.reference_point_tip5_1': face,
  'message.reference_Axis_tip0': edge,
  'message.reference_Axis_tip1_1': point,
  'message.reference_Axis_tip1_2': secondPoint,
  'message.reference_Axis_tip2_1': face,
  'message.reference_Axis_tip2_2': secondFace,
  'message.reference_Axis_tip3_1': edge,
  'message.reference_Axis_tip3_2': point,
  'message.reference_Axis_tip4': text(
    'Pick a circle, an ellipse or a cylinder',
    '请选择圆、椭圆或圆柱面',
    '請選擇圓、橢圓或圓柱面',
    'Укажите окружность, эллипс или цилиндр',
  ),
  'message.reference_Axis_tip5': text('Pick a ring', '请选择圆环面', '請選擇圓環面', 'Укажите тор'),
  'message.reference_plane_tip0': face,
  'message.reference_plane_tip2_1': face,
  'message.reference_plane_tip2_2': secondFace,
  'message.reference_plane_tip3_1': point,
  'message.reference_plane_tip3_2': secondPoint,
  'message.reference_plane_tip3_3': text(
    'Pick the third point',
    '请选择第三个点',
    '請選擇第三個點',
    'Укажите третью точку',
  ),
  'message.reference_plane_tip4_1': edge,
  'message.reference_plane_tip4_2': secondEdge,
}
