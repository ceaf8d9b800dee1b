/** The groups of colleagues in the team list, in display order. */
export const userListGroups = ['Available', 'Busy', 'Unavailable'] as const;
export type UserListGroup = (typeof userListGroups)[number];
