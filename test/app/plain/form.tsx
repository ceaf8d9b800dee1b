import { useState } from 'react';
import { createRoot } from 'react-dom/client';

/** A login form as somebody would write it who needs nothing else: the app's start is measured against it. */
const Form = () => {
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  return (
    <form>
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

createRoot(document.getElementById('root')!).render(<Form />);
