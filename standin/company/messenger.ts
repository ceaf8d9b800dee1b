import type { MessengerMessage } from '../../src/messages/communication/MessengerMessage';
import type { CommunicationMessageId, FacebookPsid, TaskId } from '../../src/messages/shared/Ids';
import type { Cast } from './cast';
import type { Chance } from './chance';
import type { Company } from './company';
import { skillSet, tag, workspaces } from './configuration';
import { messengerPage } from './gateways';
import { makeTask } from './makeTask';
import { episodes } from './messengerTexts';
import { ago, day, hour, minute, timeOfDay } from './times';

export const addSampleConversations = (company: Company, cast: Cast, chance: Chance) =>
  Object.entries(episodes).flatMap(([name, tasks], number) => {
    const contact = cast.contact(name);
    const chatRoom = String(24_000_000_000_017 + number * 7919) as FacebookPsid;
    company.contacts.set(contact.id, { ...contact, messenger: new Map([[messengerPage.id, chatRoom]]) });
    const messages: MessengerMessage[] = [];

    const made = tasks.map(({ begins: [days, hours], assigneeName, due, closed, lines }) => {
      let time = ago(days * day + hours * hour);
      const taskId: TaskId = chance.id(time);
      const said = lines.map(([by, minutes, text, fileName, failed]): MessengerMessage => {
        time += minutes * minute;
        const messageId: CommunicationMessageId = chance.id(time);
        const file = fileName === undefined ? undefined : cast.storeSampleFile(fileName, 'Messenger');
        const data = file && { mediaType: file.mimeType, size: file.size, name: file.fileName };
        const attachments = new Set(data && [{ fileId: file.fileId, data }]);
        const content = { messageId, taskId, ...(text && { messageText: text }), attachments };
        return by
          ? {
              ...content,
              __tpe: 'OutgoingMessengerMessage',
              from: { __tpe: 'UserSource', userId: cast.user(by) },
              state: failed
                ? { __tpe: 'FailedToSend', error: 'OutOfWindow' }
                : { __tpe: 'SentSuccessfully', at: time + 900 },
            }
          : { ...content, __tpe: 'IncomingMessengerMessage', sent: time };
      });
      messages.push(...said);
      const lastMessage: CommunicationMessageId = said.at(-1)!.messageId;
      return makeTask(chance, {
        id: taskId,
        label: said[0]!.messageText!,
        owner: cast.byContact(name),
        due: timeOfDay(...due),
        tpe: {
          __tpe: 'ChatTask',
          firstMessage: said[0]!.messageId,
          gwId: messengerPage.gwId,
          tpe: { __tpe: 'MessengerChat', chatRoom },
          outgoing: false,
        },
        skills: [...skillSet(['orders'])],
        workspaceId: workspaces.care.id,
        ...(assigneeName && { assignee: cast.user(assigneeName) }),
        ...(closed && {
          closedAt: time + 10 * minute,
          result: { __tpe: 'ChatCompleted', lastMessage, hashTags: new Set([tag('solved')]) },
        }),
      });
    });

    const lastReplyId = messages.filter(({ __tpe }) => __tpe === 'OutgoingMessengerMessage').at(-1)?.messageId;
    company.conversations.set(chatRoom, {
      contactId: contact.id,
      gwId: messengerPage.gwId,
      messages,
      reads: lastReplyId ? { userRead: lastReplyId, otherPartyRead: lastReplyId, otherPartyDeliver: lastReplyId } : {},
      readBy: new Map(),
    });
    return made;
  });
