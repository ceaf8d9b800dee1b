import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { followTeam, queryTasks, signIn, type Task, type User } from './service';

const Form = ({ onSignedIn }: { readonly onSignedIn: () => void }) => {
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  return (
    <form
      onSubmit={async (event) => {
        event.preventDefault();
        await signIn(email, password);
        onSignedIn();
      }}
    >
      <input aria-label="E-mail" value={email} onChange={({ target }) => setEmail(target.value)} />
      <input
        aria-label="Password"
        type="password"
        value={password}
        onChange={({ target }) => setPassword(target.value)}
      />
      <button type="submit" disabled={!email || !password}>
        Log in
      </button>
    </form>
  );
};

const Tasks = ({ tasks }: { readonly tasks: readonly Task[] }) => {
  const [open, setOpen] = useState<Task>();
  if (!open) {
    return tasks.map((task) => (
      <button key={task.id} type="button" onClick={() => setOpen(task)}>
        {task.label}
      </button>
    ));
  }
  return (
    <>
      <button type="button" onClick={() => setOpen(undefined)}>
        Back
      </button>
      <h1>{open.label}</h1>
      <p>Due date {new Date(Number(open.due.due)).toLocaleString()}</p>
      <p>{open.message?.content}</p>
    </>
  );
};

/** A minimal app that leads from the login to a task. Benchmarks compare the real app with it. */
const Plain = () => {
  const [team, setTeam] = useState<readonly User[]>();
  const [tasks, setTasks] = useState<readonly Task[]>();
  if (tasks) return <Tasks tasks={tasks} />;
  if (!team) return <Form onSignedIn={() => followTeam(setTeam)} />;
  return (
    <>
      <button type="button" onClick={async () => setTasks(await queryTasks())}>
        Tasks
      </button>
      {team.map(({ id, firstName, lastName }) => (
        <p key={id}>
          {firstName} {lastName}
        </p>
      ))}
    </>
  );
};

createRoot(document.getElementById('root')!).render(<Plain />);
