/** What colleagues are doing now, in the order in which the list of the team shows them. */
export const userListGroups = ['Available', 'Busy', 'Unavailable'] as const;
export type UserListGroup = (typeof userListGroups)[number];
