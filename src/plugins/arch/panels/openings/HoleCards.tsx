/*
 * Offers every type of hole as a card with a drawn picture and reports the chosen type. The cards
 * have the same form as those of library symbols, so the same component shows them.
 */
import { useMemo } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useText } from '#ui/kit/context.ts'
import { SymbolCards } from '#ui/libraries/SymbolCards.tsx'
import { holeTypes } from '../../objects/opening/holes.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { openingPicture } from './openingPicture.ts'

interface Props {
  drawing: DbDrawing
  value: string
  onChange(holeType: string): void
}

const SIZE = { width: 160, height: 160 }
/**
 * The depth of the hole is also the thickness of the pictured wall, so the hole goes right through
 * it.
 */
const [WIDTH, DEPTH] = [900, 300]

/** Holes are drawn by the program, so their kinds are no symbols of the library; they are chosen alike. */
export function HoleCards({ drawing, value, onChange }: Props) {
  const text = useText()
  // Choosing another card changes only the value, so the pictures aren't drawn again for it.
  const items = useMemo(
    () =>
      Object.values(holeTypes).map((holeType) => {
        const customedProps = { name: doorWindowTypes.hole, width: WIDTH, holeType, holeDepth: DEPTH }
        // The type itself serves as the id; that is why onChange can pass the id on as the hole
        // type.
        return {
          id: holeType,
          description: text(`arch.opening.hole.${holeType}`),
          preview: openingPicture(drawing, { sx: WIDTH, sy: DEPTH, sz: 1, customedProps }, DEPTH, SIZE),
        }
      }),
    [drawing, text],
  )
  return (
    <SymbolCards
      label={text('arch.opening.style')}
      items={items}
      value={value}
      columns={3}
      onChange={({ id }) => onChange(id)}
    />
  )
}
