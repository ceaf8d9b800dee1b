import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import type { SkillInfo } from '../../../messages/config/SkillInfo';
import type { SkillId } from '../../../messages/shared/Ids';
import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import type { MobileRuntime } from '../../../services/MobileRuntime';
import { RuntimeContext } from '../../framework/component';
import { Colors } from '../../style/Colors';
import { Icons } from '../../style/Icons';
import { ActivityItem } from './ActivityItem';

test('tells screen readers the state and the required skills of a task, and opens the task when pressed', async () => {
  const push = vi.fn(() => Effect.void);
  const vip = { id: 'vip' as SkillId, label: 'VIP', shape: 'circle', colorScheme: 1 } as SkillInfo;
  const task = { id: 't1', workspaceId: 'w1', assignableTo: { __tpe: 'Skills', skill: new Set(['unknown', 'vip']) } };
  mount(
    <RuntimeContext value={{ navigator: { push } } as unknown as MobileRuntime}>
      <ActivityItem
        icon={Icons.email}
        color={Colors.red}
        state="Overdue"
        title="Router"
        subtitle="Me > Eva"
        trailing="14:30"
        task={task as unknown as ClientUserTask}
        skills={new Map([[vip.id, vip]])}
      />
    </RuntimeContext>,
  );
  await page.getByRole('button', { name: 'Overdue Router Me > Eva VIP 14:30' }).click();
  expect(push).toHaveBeenCalledExactlyOnceWith({ __tpe: 'TaskDetail', taskId: 't1', workspaceId: 'w1' });
});
