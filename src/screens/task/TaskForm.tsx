import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { change, changeField } from '../../core/change';
import { Effect } from '../../effect';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { Contact } from '../../messages/contact/Contact';
import type { FileId, SkillId, TaskId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import { getIdNow } from '../../platform/IdSource';
import { isAndroid, isBrowser } from '../../platform/Platform';
import { pickDocument } from '../../services/files/pickFile';
import { toFileContent } from '../../services/files/sendFile';
import * as EditableSyntax from '../../session/EditableSyntax';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { TaskFormContent, TaskFormState } from '../../session/task/TaskFormState';
import * as TaskFormSyntax from '../../session/task/TaskFormSyntax';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { ContactFormRow } from '../../ui/components/form/ContactFormRow';
import { FormButtons } from '../../ui/components/form/FormButtons';
import { SessionFormGuard } from '../../ui/components/form/SessionFormGuard';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { runOrNotify } from '../../ui/components/runOrNotify';
import {
  ContactBoxSelect,
  makeBoxEventHandler,
  SkillBoxSelect,
  UserBoxSelect,
} from '../../ui/components/select/BoxSelect';
import { DateSelect } from '../../ui/components/select/DateSelect';
import { useContacts } from '../../ui/components/useContacts';
import type { Self } from '../../ui/framework/component';
import { connectScreen, StateAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { FormScroll } from '../../ui/native/FormScroll';
import { TextInput } from '../../ui/native/typing/TextInput';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { prepareTaskForm } from './openTaskForm';
import { reportIfCreated, submitTask } from './saveTask';
import { TaskFormFiles, type TaskFormFilesEvent } from './TaskFormFiles';
import { closedText } from './taskActions';

interface TaskForm {
  readonly taskId: TaskId;
  /** Undefined once the user has left the form. */
  readonly form: TaskFormState | undefined;
  readonly assignees: readonly UserInfo[];
  readonly skills: readonly SkillInfo[];
  /** The message that the edited task has been closed. Undefined while the task is open. */
  readonly closedMessage: string | undefined;
}
type TaskFormEvent =
  | {
      readonly __tpe: 'Written';
      readonly changes: Partial<Pick<TaskFormContent, 'name' | 'due' | 'description'>>;
    }
  | { readonly __tpe: 'RemoveAssignee'; readonly userId: UserId }
  | { readonly __tpe: 'RemoveSkill'; readonly skillId: SkillId }
  | { readonly __tpe: 'RemoveContact' }
  | TaskFormFilesEvent
  | { readonly __tpe: 'Submit' | 'Discard' };

interface FormState {
  /** The expanded field, which lists all its selected items. The other field is collapsed. */
  readonly expanded?: 'assignees' | 'skills';
  /** When the form last checked whether the due time has passed. */
  readonly now: number;
}
type Screen = Self<TaskForm, TaskFormEvent, FormState, never>;

const updateCurrentTime = ({ modifyState }: Screen) => modifyState((form) => ({ ...form, now: Date.now() }));
const expand = ({ modifyState }: Screen, expanded?: FormState['expanded']) =>
  modifyState(({ now }) => ({ now, ...(expanded && { expanded }) }));
const changeContent = (screen: Screen, changes: Partial<TaskFormContent>) =>
  Effect.andThen(screen.send({ __tpe: 'Written', changes }), updateCurrentTime(screen));

const submit = (screen: Screen) =>
  Effect.gen(function* () {
    yield* updateCurrentTime(screen);
    const { form } = screen.props;
    if (form && form.due >= screen.state.now) yield* screen.send({ __tpe: 'Submit' });
  });

type CustomerProps = Omit<ComponentProps<typeof ContactBoxSelect>, 'items'> & {
  readonly customer: Contact | undefined;
};
/** Loads the customer, because the form may have opened without the customer's name. */
const CustomerSelect = ({ customer, ...props }: CustomerProps) => {
  const abId = useSessionState(({ addressBook }) => addressBook.addressBookId);
  const found = useContacts(abId, customer ? [customer.id] : []);
  return <ContactBoxSelect {...props} items={customer ? [found?.get(customer.id) ?? customer] : []} />;
};

/** The form for creating or editing a task. Its content is part of the session's state. */
const TaskForm = StateAndSignal<TaskForm, TaskFormEvent>()({
  displayName: 'TaskForm',
  initialState: (): FormState => ({ now: Date.now() }),
  render: (screen) => {
    const { props, state, send, navigator } = screen;
    const { taskId, form, assignees, skills, closedMessage } = props;
    if (!form) return null;
    const { name, due, description, formCustomer, files, progress } = form;
    const labels = Labels.task;
    const hasPassed = due < state.now;
    const nameProblem = name.trim() === '' ? labels.noName : '';
    const problem = closedMessage || nameProblem || (hasPassed ? Labels.dateSelect.passed : '');
    return (
      <View style={Container.screen}>
        <SessionFormGuard
          isChanged={({ tasks }) => {
            const form = tasks.forms.get(taskId);
            return form !== undefined && !form.progress && TaskFormSyntax.hasUnsavedChanges(form);
          }}
          onDiscard={() => send({ __tpe: 'Discard' })}
        />
        <FormScroll
          footer={
            <FormButtons
              problem={problem}
              canSubmit={problem === ''}
              submitLabel={labels.submit}
              onCancel={() => navigator.popOrExit}
              onSubmit={() => submit(screen)}
            />
          }
        >
          <View
            collapsable={false} // Otherwise each change of `pointerEvents` would give the fields a new native parent.
            pointerEvents={progress ? 'none' : 'auto'}
            {...{ inert: progress !== undefined }}
            style={styles.fields}
          >
            <ContactFormRow
              items={[{ value: name, placeholder: labels.taskName, problem: nameProblem, multiline: true }]}
              nextOnLast
              focused={!form.edited && !form.tried}
              autoCapitalize="sentences"
              signal={(event) => {
                if (event.__tpe === 'ItemChanged') return changeContent(screen, { name: event.changedText });
                return event.__tpe === 'OnFocus' ? expand(screen) : Effect.void;
              }}
            />
            <DateSelect date={due} valid={!hasPassed} signal={(picked) => changeContent(screen, { due: picked })} />
            <UserBoxSelect
              items={assignees}
              label={labels.assignedTo}
              canAdd
              expanded={state.expanded === 'assignees'}
              signal={makeBoxEventHandler({
                expand: () => expand(screen, 'assignees'),
                search: () => navigator.push({ __tpe: 'UserSelector' }),
                remove: ({ id }) => send({ __tpe: 'RemoveAssignee', userId: id }),
              })}
            />
            <SkillBoxSelect
              items={skills}
              label={labels.skills}
              canAdd
              expanded={state.expanded === 'skills'}
              signal={makeBoxEventHandler({
                expand: () => expand(screen, 'skills'),
                search: () => navigator.push({ __tpe: 'SkillSelector', mode: 'TaskSelector' }),
                remove: ({ id }) => send({ __tpe: 'RemoveSkill', skillId: id }),
              })}
            />
            <CustomerSelect
              customer={formCustomer}
              label={labels.customer}
              canAdd={false}
              expanded
              signal={makeBoxEventHandler({
                expand: () => expand(screen),
                search: () => navigator.push({ __tpe: 'ContactSelector' }),
                remove: () => send({ __tpe: 'RemoveContact' }),
              })}
            />
            <TextInput
              aria-label={labels.description}
              placeholder={labels.description}
              placeholderTextColor={Colors.grayDark}
              multiline
              {...((isAndroid || isBrowser) && { numberOfLines: 4 })} // on iOS, the input would not grow beyond that
              autoCapitalize="sentences"
              value={description}
              onChangeText={(typed) => changeContent(screen, { description: typed })}
              onFocus={() => expand(screen)}
              style={[styles.description, isAndroid ? styles.underlined : styles.framed]}
            />
            <TaskFormFiles files={files.map(({ content }) => content)} signal={send} />
          </View>
        </FormScroll>
      </View>
    );
  },
});

export const taskForm: ScreenDefinition<'TaskAdd' | 'TaskEdit'> = {
  prepare: prepareTaskForm,
  screen: connectScreen(
    TaskForm,
    ({ taskId }, state) => {
      const form = state.tasks.forms.get(taskId);
      const { users: assignees, skills } = form
        ? MainScreenStateSyntax.selectedSkillsAndUsers(state, form)
        : { users: [], skills: [] };
      const edited = form?.edited && TaskStateSyntax.findTask(state.tasks, taskId);
      return { taskId, form, assignees, skills, closedMessage: edited && closedText(state, edited) };
    },
    (route, session) => (event) => {
      const edit = (by: (form: TaskFormState) => TaskFormState) =>
        session.state.part('tasks').update((tasks) => TaskStateSyntax.changeForm(tasks, by, route.taskId));
      switch (event.__tpe) {
        case 'Written':
          return edit((form) => change(form, event.changes));
        case 'RemoveAssignee':
          return edit((form) =>
            changeField(form, 'formAssignees', (chosen) => EditableSyntax.remove(chosen, event.userId)),
          );
        case 'RemoveSkill':
          return edit((form) =>
            changeField(form, 'formSkills', (chosen) => EditableSyntax.remove(chosen, event.skillId)),
          );
        case 'RemoveContact':
          return edit((form) => change(form, { formCustomer: undefined }));
        case 'AddFile': {
          const add = Effect.gen(function* () {
            const picked = yield* pickDocument;
            if (!picked) return;
            const content = toFileContent(picked, (yield* getIdNow) as FileId);
            yield* edit((form) => changeField(form, 'files', (files) => [...files, { content, picked }]));
          });
          return runOrNotify(session, add, Labels.notDone.fileAdded, 'Unable to add a file');
        }
        case 'DeleteFile':
          return edit((form) =>
            changeField(form, 'files', (files) => files.filter(({ content }) => content.fileId !== event.file.fileId)),
          );
        case 'Submit':
          return submitTask(session, route);
        case 'Discard':
          return session.run(reportIfCreated(session, route), 'Failed to look for a discarded task');
      }
    },
  ),
  header: (route) => {
    if (route.__tpe === 'TaskEdit') return <TitleNavBar isVisuallyHidden title={Labels.navigation.edit} />;
    const { addTaskFollowUp, addNewTask } = Labels.navigation;
    return <TitleNavBar title={route.followUpOf ? addTaskFollowUp : addNewTask} />;
  },
  openMode: 'Anew',
};

const styles = StyleSheet.create({
  fields: { gap: Dimensions.space8 },
  description: { paddingVertical: 13, color: Colors.grayBlack, fontSize: FontSize.size14, textAlignVertical: 'top' },
  underlined: {
    minHeight: Dimensions.space48,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayBlack,
  },
  framed: {
    minHeight: 2 * Dimensions.space48,
    paddingHorizontal: Dimensions.space8,
    borderWidth: Dimensions.space1,
    borderColor: Colors.grayLight,
    borderRadius: Dimensions.space4,
  },
});
