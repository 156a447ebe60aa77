// node web/run.mjs build/web/bin/<name>.js [arguments]: runs a program of the browser build as if it were a native one.
import {start} from "../tests/engine/net/hosts.mjs";
import {open} from "./browser.mjs";

const [program, ...args] = process.argv.slice(2);
const env = Object.fromEntries(Object.entries(process.env).filter(([name]) => name.startsWith("GTEST_")));
const hosts = await start();  // for tests that talk to servers
env.HOSTS_PORT = String(hosts.port);
const {ended, close} = await open(program, {args, env});
process.exitCode = await ended;
await close();
hosts.server.close();
