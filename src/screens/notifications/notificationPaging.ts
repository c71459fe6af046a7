/** How many notifications are read at a time. */
export const NOTIFICATION_PAGE_SIZE = 50;
