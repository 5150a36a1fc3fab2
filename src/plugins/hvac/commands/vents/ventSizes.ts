/*
 * Gives the kind, size and shape of the library's vents by their Chinese names, so that choosing a
 * symbol can fill in the panel. Round ones follow from their folder, and a name that isn't listed
 * yields undefined, on which linkVent leaves the other values as they are.
 */
import { type VentFolder, VentFolderEnum } from '../../names.ts'
import type { VentProps } from '../../objects/vents/vent.ts'

type VentSize = Pick<VentProps, 'length' | 'width' | 'height' | 'isCircle' | 'withText'> & { parent: VentFolder }

const { SQUARE, ROUND, SLOT, GRILLE } = VentFolderEnum
const vent = (parent: VentFolder, length: number, width: number, height: number): VentSize => ({
  ...{ parent, length, width, height, isCircle: parent === ROUND, withText: true },
})

/** The folder and the usual size of each vent of the library, by its name. */
const sizes: Readonly<Record<string, VentSize>> = {
  方形散流器: vent(SQUARE, 300, 300, 100),
  方形回风口: vent(SQUARE, 500, 500, 100),
  圆形散流器: vent(ROUND, 250, 250, 100),
  旋流风口: vent(ROUND, 400, 400, 200),
  单条缝风口: vent(SLOT, 1000, 100, 120),
  双条缝风口: vent(SLOT, 1000, 180, 120),
  单层百叶风口: vent(GRILLE, 400, 200, 80),
  双层百叶风口: vent(GRILLE, 500, 250, 120),
}

/**
 * The check for an own key keeps names such as "constructor" from finding something inherited from
 * Object.prototype.
 */
export const ventSize = (name: string | undefined): VentSize | undefined =>
  name !== undefined && Object.hasOwn(sizes, name) ? sizes[name] : undefined
