import type { ClientMessageContent } from '../../src/messages/shared/ClientMessageContent';
import type { AppendComment } from '../../src/messages/task/ClientTaskNotification';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import { type Cast, isSampleFile } from './cast';
import type { Chance } from './chance';
import type { Company } from './company';
import { ago, hour, minute } from './times';

/** A comment: the author's first name, minutes since the previous comment, and the text or a sample file's name. */
type Line = readonly [by: string, minutes: number, text: string];

const discussions: Readonly<Record<string, readonly Line[]>> = {
  'Offer for the school in Kolín': [
    ['Martin', 0, 'The headmistress called. They want to order before the end of the month.'],
    ['Ann', 12, 'Do they need headsets too?'],
    ['Martin', 3, 'Four, for the office.'],
    ['Petr', 25, 'Careful, their switch has only 24 ports. With 25 phones they need a second one.'],
    ['Ann', 4, 'Good catch! I am adding it to the offer.'],
    ['Petr', 6, 'The 8-port one is enough.'],
    ['Jana', 40, 'We have 19 phones in stock, the rest comes on Wednesday.'],
    ['Ann', 2, 'floor-plan.png'],
    ['Ann', 1, 'That is where the sockets are.'],
    ['Marek', 18, 'Two rooms on the first floor have none. I will bring cables.'],
    ['Martin', 60, 'Discount: 5 % if they sign for two years.'],
    ['Ann', 9, 'OK. I will send it after lunch.'],
    ['Jana', 30, 'Ms Kadlecová asks whether the old phones can be taken away.'],
    ['Marek', 5, 'Sure.'],
  ],
  'Replace the router at Hotel Morava': [
    ['Ann', 0, 'Ms Veselá is at the reception until four.'],
    ['Petr', 15, 'On my way. The new one is already set up.'],
  ],
  'Find the two missing phones of order 4711': [
    ['Jana', 0, 'The warehouse says 25 were packed.'],
    ['Ann', 7, 'Then the carrier has to look for them. Can you write to them?'],
    ['Jana', 22, 'Done. I also reserved two others, just in case.'],
  ],
  'Refund to be approved': [['Adam', 0, 'The headset is here. Broken cable, so it is our fault.']],
  'Internet drops every evening': [
    ['Petr', 0, 'It restarts every time the cleaning lady plugs in her vacuum cleaner :-)'],
    ['Ann', 4, 'Really?!'],
    ['Petr', 1, 'Same socket strip. I suggest a new router and a separate socket.'],
  ],
};

/** Adds sample comments to some of the tasks. Returns all tasks, with `lastComment` updated. */
export const addSampleComments = (company: Company, cast: Cast, chance: Chance, tasks: readonly ClientUserTask[]) =>
  tasks.map((task) => {
    const lines = discussions[task.label];
    if (!lines) return task;
    let time = ago(6 * hour);
    const comments = lines.map(([by, minutes, text]): AppendComment => {
      time += minutes * minute;
      const content: ClientMessageContent = isSampleFile(text)
        ? { __tpe: 'ClientFileContent', ...cast.storeSampleFile(text, 'TaskComment') }
        : { __tpe: 'ClientTextContent', content: text, isPrivate: false };
      return {
        id: task.id,
        by: { __tpe: 'UserRequestOwner', userId: cast.user(by) },
        contentId: chance.id(time),
        content,
        localId: chance.id(time),
      };
    });
    company.comments.set(task.id, comments);
    return { ...task, lastComment: comments.length };
  });
