import type { TaskType } from './TaskType';

export const isEmailTask = (type: TaskType): boolean => type.__tpe === 'EmailCommunicationTask';
