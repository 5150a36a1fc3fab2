/*
 * Shows the doors of the library by group and reports the one that is clicked. Loading sorts the
 * doors into groups and picks the group to open; a second effect then makes the preview cards of
 * that group, and runs again when the group changes. A failure in either step replaces the whole
 * content with a message and a retry button, which starts the loading anew.
 */
import { Button, Spin } from 'antd'
import { useCallback, useEffect, useState } from 'react'
import { ApiService } from '#database/api/apiService.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { kept } from '#database/library/kept.ts'
import { cardsOf, type PreviewItem } from '#database/library/symbolLibrary.ts'
import { useText } from '#ui/kit/context.ts'
import { SymbolCards } from '#ui/libraries/SymbolCards.tsx'
import { type DoorGroup, doorFilter, doorGroups } from '../../commands/openings/doorGroups.ts'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

interface Props {
  drawing: DbDrawing
  /** The identifier of the present symbol. */
  value: string
  /** By then the drawing has the symbol. */
  onChange(symbolId: string): void
}

type Doors = ReturnType<typeof doorFilter>

const PICTURE = { imageWidth: 128, imageHeight: 128 }

/** All doors of the library by their kinds, whichever folders they lie in. */
export function DoorCards({ drawing, value, onChange }: Props) {
  const text = useText()
  const [doors, setDoors] = useState<Doors>()
  const [group, setGroup] = useState<DoorGroup>()
  const [items, setItems] = useState<readonly PreviewItem[]>()
  const [isFailed, setFailed] = useState(false)
  // Kept stable because load and the effect of the cards both depend on it; a new function at each
  // render would start them again and again.
  const fail = useCallback((error: unknown) => {
    console.warn('The doors could not be read', error)
    setFailed(true)
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the group of the first symbol stays open
  const load = useCallback(async () => {
    // On a retry this takes the message away before the doors are read again.
    setFailed(false)
    try {
      const found = doorFilter(await kept<ObjectAttrs[]>('doors', () => ApiService.instance.getDoors()))
      // The group that holds the present symbol is opened. If none does, the first group with any
      // doors is taken, and with no doors at all the group stays undefined.
      const own = doorGroups.find((name) => found[name].some(({ id }) => id === value))
      setGroup(own ?? doorGroups.find((name) => found[name].length))
      // Set after the group, since the effect of the cards waits for the doors and should find the
      // group already chosen.
      setDoors(found)
    } catch (error) {
      fail(error)
    }
  }, [fail])
  useEffect(() => {
    void load()
  }, [load])
  useEffect(() => {
    if (!doors) return undefined
    // Each run has its own flag, which the cleanup clears. Cards of a group that was left before
    // they were ready are thus dropped and can't overwrite those of the newer group.
    let isWanted = true
    // Without items the old cards vanish and the spinner turns.
    setItems(undefined)
    cardsOf(drawing, group ? doors[group] : [], PICTURE).then((cards) => isWanted && setItems(cards), fail)
    return () => {
      isWanted = false
    }
  }, [drawing, doors, group, fail])

  if (isFailed)
    return (
      <p role="alert">
        {text('symbolLibrary.failed')}{' '}
        <Button size="small" onClick={() => void load()}>
          {text('noun.retry')}
        </Button>
      </p>
    )
  // Empty groups are left out of the list; until the doors are loaded there are no options.
  const options = doorGroups.flatMap((name) =>
    doors?.[name].length ? { value: name, label: text(`arch.doorGroup.${name}`) } : [],
  )
  return (
    <div className="door-groups">
      <ListSelect<DoorGroup>
        size="small"
        aria-label={text('arch.doorGroup')}
        value={group}
        options={options}
        onChange={setGroup}
      />
      <Spin spinning={!items} delay={200}>
        {items && (
          <SymbolCards
            label={text('symbolLibrary.symbols')}
            items={items}
            value={value}
            columns={3}
            onChange={({ id }) => onChange(id)}
          />
        )}
      </Spin>
    </div>
  )
}
