// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { showBusy } from './busy';
import { fileTakers } from './files-in';
import { startHandedFiles } from './handed-files';

test('a file that the system hands over while a job runs is opened when that has ended', async () => {
  let launch: (launched: object) => Promise<void> = async () => {};
  vi.stubGlobal('launchQueue', {
    setConsumer: (consumer: typeof launch) => {
      launch = consumer;
    },
  });
  const opened: string[] = [];
  fileTakers.add({ id: 'audio', suits: () => true, open: ([file]) => void opened.push(file!.name) });
  startHandedFiles();

  const job = showBusy('Exporting');
  const launched = launch({ files: [{ getFile: async () => new File(['a'], 'a.wav') }] });
  await new Promise((resolve) => setTimeout(resolve));
  job.close();
  // The next step of the same work.
  const next = showBusy('Saving');
  await new Promise((resolve) => setTimeout(resolve));
  expect(opened).toEqual([]);
  next.close();
  await launched;
  expect(opened).toEqual(['a.wav']);
});
