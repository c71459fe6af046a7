// The photos of a product beside its content. Below 35rem of the place they stand above it.

export const OVERVIEW_PLACE_CLASS = '@container/overview w-full scroll-mt-4';

export const OVERVIEW_COLUMNS_CLASS =
  'grid grid-cols-[minmax(0,1fr)] gap-4 @min-[35rem]/overview:grid-cols-[minmax(0,18.5rem)_minmax(13.5rem,1fr)] @min-[35rem]/overview:gap-5';

export const OVERVIEW_SURFACE_FROM_WIDE_CLASS =
  '@min-[35rem]/overview:rounded-xl @min-[35rem]/overview:border @min-[35rem]/overview:border-line @min-[35rem]/overview:bg-white @min-[35rem]/overview:p-4 @min-[35rem]/overview:shadow-xs';

export const OVERVIEW_FIELDS_CLASS = 'flex min-w-0 flex-1 flex-col gap-4';

export const OVERVIEW_NAME_FIELD_CLASS =
  'min-h-[2.875rem] resize-none font-semibold pointer-coarse:min-h-[2.875rem] @min-[35rem]/overview:text-lg';

/** The children take part in the layout around them. */
export const SHOWN_FROM_WIDE_OVERVIEW_CLASS = 'hidden @min-[35rem]/overview:contents';

export const SHOWN_WHILE_OVERVIEW_IS_NARROW_CLASS = '@min-[35rem]/overview:hidden';
