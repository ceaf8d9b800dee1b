import { dateTimeFormat } from './dateTimeFormat';
import type { UserListGroup } from './UserListGroup';

const spokenMinutes = (milliseconds: number) => {
  const minutes = Math.trunc(Math.abs(milliseconds) / 60_000);
  return minutes === 1 ? '1 minute' : `${minutes} minutes`;
};

export const LabelsEn = {
  locale: 'en_US',

  // Titles and subtitles of tasks, and how a call ended
  taskKinds: {
    incomingCall: 'Incoming call',
    outgoingCall: 'Outgoing call',
    missedCall: 'Missed call',
    incomingSms: 'Incoming SMS',
    outgoingSms: 'Outgoing SMS',
    inQueue: 'In queue',
    resolvedByTeam: 'Resolved by team',
    missed: 'Missed',
    busy: 'Busy',
    notFound: 'Not Found',
    notConnected: 'Not connected',
    connected: 'Connected',
    messengerChat: 'Messenger chat',
    businessChat: 'Business Chat',
    azureBotServices: 'Azure Bot services',
  },

  // What happened to a task
  taskNotifications: {
    taskLinked: 'Task linked',
    contactUpdated: 'Contact updated',
    assignOptionsChanged: 'Assign options changed',
    filesUpdated: 'Files updated',
    contentUpdated: 'Content updated',
    commentAppended: 'Comment appended',
    filesAdded: 'Files added',
    labelUpdated: 'Label updated',
    taskUnlinked: 'Task unlinked',
    taskCreated: 'Task created',
    taskAssigned: 'Task assigned',
    taskOffered: 'Task offered',
    dueDateUpdated: 'Due date updated',
    fileUpdated: 'File updated',
    taskClosed: 'Task closed',
    messageAppended: 'Message appended',
    taskOpened: 'Task opened',
  },

  // The notification drawer
  notificationPanel: {
    markAllAsRead: 'Mark all as read',
    noNotifications: 'No notifications',
    noUnreadChatMessages: 'No unread chat messages...',
    tasksTab: 'TASKS',
    chatTab: 'CHAT',
    invitesYouToRoom: 'invites you to room',
    accept: 'accept',
    reject: 'reject',
    newMessages: (count: number) => `${count} new messages`,
  },

  // Chat among colleagues
  chat: {
    me: 'Me',
    seen: 'Seen',
    isTyping: ' is typing...',
    areTyping: ' are typing ...',
    sendReply: 'Send a reply',
    send: 'Send',
    noSuchUser: 'Unknown user',
    today: 'Today',
    lastWeek: 'Last week',
    lastMonth: 'Last month',
    older: 'Older',
    others: 'other',
    delivered: 'Delivered',
    notSent: 'Not sent',
    sendAgain: 'Send again',
    sending: 'Sending',
    sent: 'Sent',
  },

  // The address book, its filter, and the choice of a contact
  contactList: {
    filter: 'Filter',
    persons: 'Persons',
    groups: 'Groups',
    noContactsFound: 'No contacts found',
    usesApp: 'Uses Quelvan',
    includeDeactivated: 'Include deactivated',
  },

  // The call screen and the transfer of a call
  call: {
    anonymous: 'Anonymous',
    decline: 'Decline',
    hold: 'Hold',
    noContactsOrUsersFound: 'No contacts or users found',
    onHold: 'on hold',
    resume: 'Resume',
    transfer: 'Transfer',
    activeCalls: 'ACTIVE CALLS',
    users: 'Users',
  },

  // A contact and its form
  contact: {
    groups: 'Groups',
    telephone: 'Telephone',
    edit: 'Edit',
    email: 'E-mail',
    address: 'Address',
    noTelephoneNumbers: 'No telephone numbers',
    noEmails: 'No emails',
    noAddress: 'No address',
    person: 'Person',
    group: 'Group',
    cancel: 'Cancel',
    details: 'Details',
    label: 'Label',
    name: 'Name',
    phone: 'Phone',
    submit: 'Submit',
    groupName: 'Group name',
    members: 'Members',
    noGroups: 'No groups',
    noMembers: 'No members',
    phoneMobile: 'Mobile',
    phoneLandline: 'Landline',
    phoneAlternate: 'Alternate',
    home: 'Home',
    phoneFax: 'Fax',
    emailWork: 'Work',
    street: 'Street, Building, Floor',
    city: 'City',
    zipCode: 'Zip code',
    region: 'Region/State',
    country: 'Country',
    addCustomLabel: 'Add custom label',
  },

  dateSelect: {
    date: 'Date',
    addTime: 'Add time',
    passed: 'This time has already passed',
  },

  login: {
    backToLogin: 'Back to login screen',
    email: 'E-mail',
    resetPasswordInfo: 'An email with a link to reset password will be sent to the given e-mail address',
    forgotPassword: 'Forgot your password?',
    logIn: 'Log in',
    password: 'Password',
    resetPassword: 'Reset password',
    goOnline: 'Go online',
    offlineMode: 'You are in offline mode',
    logOut: 'Log out',
    badConnection: 'Failed to connect, bad connection',
    wrongCredentials: 'Wrong e-mail or password',
    checkConnection: 'Check your connection and try again.',
    resetRequested: 'If this address has an account, a link is on its way to it.',
    noEmail: 'This is not an e-mail address',
    shortPassword: 'A password has at least 5 characters',
    productName: 'Quelvan',
  },

  // The menu, screen titles, header buttons, and the menu of a task
  navigation: {
    addressBook: 'Address book',
    addNewContact: 'Add new contact',
    addNewTask: 'Add new task',
    addTaskFollowUp: 'Add task follow-up',
    assignToMe: 'Assign to me',
    completeTask: 'Complete task',
    contactDetail: 'Contact detail',
    call: 'Call',
    edit: 'Edit',
    filter: 'Filter',
    filtering: 'Filtering',
    followUp: 'Follow-up',
    groups: 'Groups',
    notes: 'Notes',
    offerToOthers: 'Offer to others',
    reset: 'Reset',
    search: 'Search',
    settings: 'Settings',
    select: 'Select',
    selectContact: 'Select contact',
    tasks: 'Tasks',
    team: 'Team',
    subscribe: 'Subscribe',
    unsubscribe: 'Unsubscribe',
    inviteUsers: 'Invite users',
    userManagement: 'User management',
  },

  // Notes of a contact
  notes: {
    add: 'Add',
    cancel: 'Cancel',
    edit: 'Edit',
    me: 'Me',
    noteHeading: 'NOTE',
    save: 'Save',
    sendAgain: 'Send again',
    uploadFailed: 'Upload failed',
    writeNote: 'Write a note',
  },

  // A task with its comments, its form, and the task list
  task: {
    addAttachment: 'Add attachment',
    assignedTo: 'Assigned to',
    cancel: 'Cancel',
    comments: 'Comments',
    commentText: 'Comment text',
    createdBy: 'Created by',
    customer: 'Customer',
    description: 'Description',
    dueDate: 'Due date',
    duration: 'Duration',
    me: 'Me',
    noContact: 'No contact',
    removeTime: 'Remove time',
    send: 'Send',
    skills: 'Skills',
    submit: 'Submit',
    taskName: 'Task Name',
    assignedToMe: 'Task assigned to me',
    time: 'Time',
  },

  email: {
    me: 'Me',
    from: 'From',
    to: 'To',
    cc: 'Cc',
    bcc: 'Bcc',
    replyTo: 'Reply To',
    newEmail: 'New e-mail',
    subject: 'Subject',
    composeEmail: 'Compose e-mail',
    reply: 'Reply',
    replyAll: 'Reply all',
    forward: 'Forward',
    send: 'Send',
    date: 'Date',
    received: 'Received',
    sent: 'Sent',
    attachment: 'With attachment',
    unread: 'Unread',
    notSent: 'Not sent.',
    /** Why an e-mail was refused. */
    refusals: {
      InvalidReplyMessage: 'The e-mail that this answers is gone.',
      InvalidEmail: 'This is not an e-mail address:',
      CouldNotProcessBody: 'The text could not be processed.',
      DoesNotHaveSkill: 'You may not send from this address.',
      InvalidAttachment: 'An attachment is gone.',
      CouldNotFindConversation: 'This conversation is gone.',
      RemoteServerUnavailable: 'The mail server does not answer.',
      CouldNotFindAccount: 'The address that it is from is gone.',
      NoDestination: 'Nobody is to get it.',
    },
  },

  // The list of colleagues, and the choice of the own state
  team: {
    goOffline: 'Go offline',
    onThePhone: 'on the phone',
    /** The time spent somewhere, or the time left where it is limited. */
    spokenTime: (milliseconds: number, limited: boolean) => {
      const time = spokenMinutes(milliseconds);
      return limited ? (milliseconds < 0 ? `${time} too long` : `${time} left`) : time;
    },
    addMoreUsers: 'Click the plus button to add more users to join you in using Quelvan',
    stateGroupName: (group: UserListGroup) =>
      ({ Available: 'Available', Busy: 'Busy', Unavailable: 'Unavailable' })[group],
  },

  settings: {
    callWaiting: 'Call waiting',
    batteryOptimizationsOff: 'Turned off battery optimizations for Quelvan',
    gsmCalling: 'GSM calling',
    cannotReadPhoneNumber: 'Cannot read your phone number, please contact your Quelvan application administrator',
    deviceId: (id: string) => `DeviceId: ${id}`,
  },

  userManagement: {
    firstName: 'First name',
    lastName: 'Last name',
    resendInvite: 'Resend invite',
    cancelInvite: 'Cancel invite',
    saveChanges: 'Save changes',
    email: 'Email',
    sendInvitations: 'Send invitations',
  },

  dateTimeFormat: dateTimeFormat((day, month, year) => `${month}/${day}/${year}`),

  // Why Android is asked for a permission
  permissions: {
    microphoneTitle: 'Microphone for calling',
    microphoneMessage: 'Quelvan requires access to microphone while calling.',
    phoneStateTitle: 'Telephone state for calling',
    phoneStateMessage:
      'Quelvan requires to know whether you already have a call when it is connecting new call to you.',
  },

  // The conversation of a chat task
  messenger: {
    me: 'Me',
    markAllRead: 'Mark all read',
    conversationStarted: 'Conversation started',
    conversationClosed: 'Conversation closed',
    seen: 'Seen',
    newMarker: 'New',
    reply: 'Reply',
    image: 'Image',
    video: 'Video',
    file: 'File',
    writeMessage: 'Write a message',
  },

  // A box of chosen items. It reads "+ 2 more" while it is folded.
  boxSelect: {
    clickToAdd: 'Click to add',
    moreFew: 'more',
    moreMany: 'more',
  },

  // In place of the rows of a list, or of a whole screen
  list: {
    failed: 'This could not be loaded. Check your connection.',
    tryAgain: 'Try again',
    cannotShow: 'This cannot be shown.',
    nothingFound: 'Nothing found',
    clearSearch: 'Clear the search',
    clearFilter: 'Clear the filter',
    chooseOne: 'Choose at least one',
  },

  // Whoever leaves a form with changes is asked
  leaving: {
    question: 'Discard your changes?',
    keepEditing: 'Keep editing',
    discard: 'Discard',
  },

  // What the app could not do. One of the sentences of `whatToDo` follows.
  notDone: {
    state: 'Your state was not changed.',
    settings: 'Your settings were not saved.',
    invitationAnswer: 'Your answer was not sent.',
    markRead: 'Nothing was marked as read.',
    file: 'The file was not opened.',
  },
  whatToDo: {
    Unanswered: 'Check your connection and try again.',
    SignedOut: 'Log in again.',
    Forbidden: 'You may not do this.',
    Overtaken: 'It has changed in the meantime.',
    Refused: 'Try again.',
    Broken: 'Try again.',
  },

  // What screen readers say for all that shows no text, where none above fits
  iconButtons: {
    back: 'Back',
    cancelUpload: (file: string) => `Cancel upload: ${file}`,
    close: 'Close',
    closeSearch: 'Close search',
    dialNumber: 'Dial a number',
    hangUp: 'Hang up',
    history: 'History',
    loading: 'Loading',
    menu: 'Menu',
    microphone: 'Microphone',
    moreOptions: 'More options',
    notifications: 'Notifications',
    remove: (item: string) => `Remove ${item}`,
    speaker: 'Speaker',
    writeFirst: 'Write something first',
  },

  // What was changed in a contact
  contactHistory: {
    anonymousContact: 'Anonymous contact',
    deviceWithoutName: 'Unknown device',
    voiceApplicationWithoutName: 'Unknown voice application',
    device: 'device',
    voiceApplication: 'voice application',
    contactCreated: 'Contact created',
    contactUpdated: 'Contact updated',
    phoneAdded: 'Phone added',
    phoneUpdated: 'Phone updated',
    phoneRemoved: 'Phone removed',
    emailAdded: 'Email added',
    emailUpdated: 'Email updated',
    emailRemoved: 'Email removed',
    addressAdded: 'Address added',
    addressUpdated: 'Address updated',
    addressRemoved: 'Address removed',
    membershipUpdated: 'Membership updated',
    showDetails: 'Show details',
    me: 'me',
    by: 'by',
    noAuthor: 'unknown',
    callDuration: 'call duration:',
    number: 'number:',
    noteAdded: 'Note added',
    contactNameChangedTo: 'Contact renamed to',
    contactNameChangedFrom: 'Contact renamed from',
    contactNameDeleted: 'Contact name deleted',
    group: 'Group',
    male: 'male',
    female: 'female',
    person: 'Person',
    changedPhoneOrder: 'Changed order of phone number',
    to: 'to',
    changedEmailOrder: 'Changed order of email',
    membersAdded: 'Added members/groups',
    membersRemoved: 'Removed members/groups',
    skillAdded: 'Skill added',
    skillRemoved: 'Skill removed',
    hashtagsUpdated: 'Updated Hashtags',
    hashtagsRemoved: 'Removed Hashtags',
    languageUpdated: 'Language updated',
    languageRemoved: 'Language removed',
    contactActivated: 'Contact reactivated',
    contactDeactivated: 'Contact deactivated',
    contactsMergedInto: 'Contacts merged into',
    contactMergedTo: 'Contact merged to',
    contactSplitTo: 'Contact split to',
    contactSplitFrom: 'Contact split from',
    contactSynchronized: 'Contact synchronized',
  },
};

/** Every language has just the texts of the English catalogue. */
export type Catalogue = { readonly [Group in keyof typeof LabelsEn]: Readonly<(typeof LabelsEn)[Group]> };
