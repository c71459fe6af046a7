import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';
import { FilterContainer } from '#screens/kit/layouts/FilterContainer.tsx';
import { PlatformChoiceChips } from '#screens/kit/platforms/PlatformChoiceChips.tsx';
import {
  appliedFilterConditionCountOf,
  filterResultLabelOf,
  filterWithPlatformChosen,
  MESSAGES_FILTER_WORDS,
  type MessagesFilter,
  NO_MESSAGES_FILTER,
  platformFilterChoicesOf,
} from './lines/messagesFilter.ts';

export function PlatformMessagesFilter({
  filter,
  filterPlatforms,
  shownCount,
  onFilterChange,
}: {
  readonly filter: MessagesFilter;
  readonly filterPlatforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];
  readonly shownCount: number;
  readonly onFilterChange: (filter: MessagesFilter) => void;
}) {
  return (
    <FilterContainer
      searchField={null}
      opensFieldsInWindowOnWideScreen
      openingLabel={MESSAGES_FILTER_WORDS.opening}
      sheetTitle={MESSAGES_FILTER_WORDS.windowTitle}
      appliedConditionCount={appliedFilterConditionCountOf(filter, filterPlatforms)}
      clearing={{
        label: MESSAGES_FILTER_WORDS.clearAllConditions,
        onClear: () => onFilterChange(NO_MESSAGES_FILTER),
      }}
      resultLabel={filterResultLabelOf(shownCount)}
      filterFields={
        <>
          {filterPlatforms.length > 0 && (
            <PlatformChoiceChips
              groupLabel={MESSAGES_FILTER_WORDS.platformHeading}
              choices={platformFilterChoicesOf(filterPlatforms, filter)}
              onChosenChange={(platformCode, isChosen) =>
                onFilterChange(filterWithPlatformChosen(filter, platformCode, isChosen))
              }
              choicePresets={[
                {
                  label: MESSAGES_FILTER_WORDS.allPlatforms,
                  onApply: () => onFilterChange({ ...filter, excludedPlatformCodes: [] }),
                },
              ]}
            />
          )}
          <OnOffToggle
            label={MESSAGES_FILTER_WORDS.unreadOnly}
            isOn={filter.isUnreadOnly}
            onToggle={(isUnreadOnly) => onFilterChange({ ...filter, isUnreadOnly })}
          />
        </>
      }
    />
  );
}
