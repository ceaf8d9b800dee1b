import type { Member } from '../../core/Codec';
import type { ContactEmailType } from '../../messages/contact/ContactEmail';
import type { ContactPhoneType } from '../../messages/contact/ContactPhoneNumber';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../messages/task/ClientUserTaskSyntax';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import { deviceLocale } from '../../platform/Locale';
import { LabelsCz } from './cs';
import { type Catalogue, LabelsEn } from './en';

/** A language's texts, plus functions that name tasks, call results, phone number types and e-mail address types. */
const addNamingFunctions = (texts: Catalogue) => {
  const { taskKinds, contact } = texts;
  const chats = {
    MessengerChat: taskKinds.messengerChat,
    AppleBusinessChat: taskKinds.businessChat,
    AzureBotServicesChat: taskKinds.azureBotServices,
  };
  const forwarded = {
    CallQueued: taskKinds.inQueue,
    CallSolved: taskKinds.resolvedByTeam,
    CallBack: taskKinds.missed,
  };
  const released = { Busy: taskKinds.busy, NotFound: taskKinds.notFound, Failure: taskKinds.notConnected };
  const phones = {
    Mobile: contact.phoneMobile,
    Fixed: contact.phoneLandline,
    Alternative: contact.phoneAlternate,
    Personal: contact.home,
    Fax: contact.phoneFax,
  };
  const emails = { Work: contact.emailWork, Personal: contact.home };

  const kinds = {
    ManualTask: taskKinds.task,
    HashTagWorkFlowTask: taskKinds.task,
    CommonTask: taskKinds.task,
    CallTask: taskKinds.call,
    PhoneDialerTask: taskKinds.call,
    MissedCallTask: taskKinds.missedCall,
    EmailCommunicationTask: taskKinds.email,
    EventTask: taskKinds.event,
    HolidayTask: taskKinds.holiday,
    WorkflowTask: taskKinds.workflow,
  };

  /** The name of a task. Calls, chats, SMS and tasks without a name show their kind instead. */
  const taskTitle = (task: ClientUserTask): string => {
    const { tpe } = task;
    switch (tpe.__tpe) {
      case 'CallSessionTask':
        return ClientUserTaskSyntax.isOutgoingCall(task) ? taskKinds.outgoingCall : taskKinds.incomingCall;
      case 'MissedCallTask':
        return taskKinds.missed;
      case 'SMSTask':
        return tpe.outgoing ? taskKinds.outgoingSms : taskKinds.incomingSms;
      case 'ChatTask':
        return chats[tpe.tpe.__tpe];
      default:
        return task.label || kinds[tpe.__tpe];
    }
  };

  const taskSubtitle = (task: ClientUserTask): string => {
    switch (task.tpe.__tpe) {
      case 'CallSessionTask': {
        const result = task.result?.[1];
        const status = result?.__tpe === 'CallTaskCompleted' ? result.forwardStatus : undefined;
        return status && !ClientUserTaskSyntax.isOutgoingCall(task)
          ? `${taskKinds.incomingCall} - ${forwarded[status.__tpe]}`
          : taskTitle(task);
      }
      case 'MissedCallTask':
        return taskKinds.missedCall;
      case 'ChatTask':
        return task.label;
      default:
        return taskTitle(task);
    }
  };

  /** The result of a finished call, such as "Busy" or "In queue". */
  const callResultText = ({ forwardStatus, answered }: Member<typeof TaskResultType, 'CallTaskCompleted'>): string => {
    if (forwardStatus?.__tpe === 'CallBack') return taskKinds.missedCall;
    if (forwardStatus) return forwarded[forwardStatus.__tpe];
    return 'R' in answered ? taskKinds.connected : released[answered.L.__tpe];
  };

  /**
   * Describes a task's icon for screen readers, such as "E-mail". Undefined for SMS, chats and calls without a result,
   * because their titles already say it.
   */
  const taskIconText = ({ tpe, result }: ClientUserTask): string | undefined => {
    switch (tpe.__tpe) {
      case 'CallSessionTask':
        return result?.[1].__tpe === 'CallTaskCompleted' ? callResultText(result[1]) : undefined;
      case 'SMSTask':
      case 'ChatTask':
        return undefined;
      default:
        return kinds[tpe.__tpe];
    }
  };

  return {
    ...texts,
    taskTitle,
    taskIconText,
    taskSubtitle,
    callResultText,
    phoneTypeName: (type: ContactPhoneType): string => (type.__tpe === 'Custom' ? type.tag : phones[type.__tpe]),
    emailTypeName: (type: ContactEmailType): string => (type.__tpe === 'Custom' ? type.tag : emails[type.__tpe]),
  };
};

const english = addNamingFunctions(LabelsEn);
const czech = addNamingFunctions(LabelsCz);
const labelsForLocale = (locale: string) => (['cs_CZ', 'cs_US'].includes(locale) ? czech : english);

/** Identifies the current time zone by its UTC offsets in winter and summer. */
const getTimeZoneKey = () => [0, 6].map((month) => new Date(new Date().setMonth(month)).getTimezoneOffset()).join();

let currentLabels = labelsForLocale(deviceLocale());
let currentTimeZone = getTimeZoneKey();
/** All texts of the user interface. Read `Labels` while rendering: a stored text would stay in the old language. */
export let Labels = currentLabels;

const listeners = new Set<() => void>();
/** Subscribes to changes of the language and the time zone. Returns a function that unsubscribes. */
export const onLabelsChange = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

/** Selects the language for a device's locale. Notifies subscribers if the language or time zone has changed. */
export const setLocale = (locale: string): void => {
  const [next, nextZone] = [labelsForLocale(locale), getTimeZoneKey()];
  if (next === currentLabels && nextZone === currentTimeZone) return;
  [currentLabels, currentTimeZone] = [next, nextZone];
  Labels = { ...currentLabels }; // a new object, so that components notice the change
  for (const listener of listeners) listener();
};
